/*
 * Walks through the account pages in a real browser, against a server that each test has to
 * itself. The first test is one long story about a single address, in which every step needs what
 * the former ones left on the server: an unknown email, a sign-up, a used invitation, a new
 * password, a used reset link. The second compares what the pages of refusal offer before and
 * after signing in. Accessibility is checked in the states that are hard to reach otherwise, such
 * as forms with errors and links that are used up.
 */
import { expect } from '@playwright/test';
import { expectAccessible, fieldOf, fill, linkFor, open, overview, phone, signIn, signOut, test } from './app.ts';

test('from an invitation to a password that was forgotten', async ({ browser }) => {
  const noor = 'noor@example.org';
  const page = await open(browser, { viewport: phone, path: '/login' });

  // not signed up yet, so there is no password that could have been forgotten
  await page.getByRole('link', { name: 'Forgot password?' }).click();
  await expect(page.getByRole('heading', { name: 'Forgot Your Password?' })).toBeVisible();
  await fill(page, { Email: noor });
  await page.getByRole('button', { name: 'Reset My Password' }).click();
  // Looks for the message in the field's accessible description, so it must be tied to the field
  // and not merely stand near it.
  await expect(fieldOf(page, 'Email')).toHaveAccessibleDescription('Email not found');
  await expectAccessible(page);

  // Nothing in the test sends this invitation: it is in the outbox of a fresh server.
  const invitation = await linkFor(page, noor, /invitation/);
  await page.goto(invitation);
  await expect(fieldOf(page, 'First Name')).toHaveValue('Noor');
  await fill(page, { Password: 'lanterns', 'Confirm Password': 'Lanterns4' });
  await page.getByRole('button', { name: 'Sign Up' }).click();
  await expect(page.getByText('Passwords do not match')).toBeVisible();
  await expectAccessible(page);
  // Only the first field is corrected. Signing up then succeeds only if the form has kept the
  // other one after the error.
  await fill(page, { Password: 'Lanterns4' });
  await fieldOf(page, 'Confirm Password').press('Enter');
  await expect(overview(page)).toBeVisible();
  await signOut(page);

  // The same link once more: signing up has used it up.
  await page.goto(invitation);
  await expect(page.getByText('appears to be invalid')).toBeVisible();
  await expectAccessible(page);
  await page.getByRole('link', { name: 'Go to Login' }).click();
  await expect(page.getByRole('button', { name: 'Login' })).toBeVisible();

  await page.goto('/forgot-password');
  await fill(page, { Email: noor });
  await page.getByRole('button', { name: 'Reset My Password' }).click();
  await expect(page.getByText(`has been sent to ${noor}`)).toBeVisible();
  // `linkFor` looks into the outbox once and does not wait, so the confirmation above has to be
  // seen first.
  const reset = await linkFor(page, noor, /password/);
  await page.goto(reset);
  await fill(page, { 'New Password': 'Lanterns5', 'Confirm Password': 'Lanterns5' });
  await expectAccessible(page);
  await page.getByRole('button', { name: 'Reset Password' }).click();
  await page.getByRole('link', { name: 'Go to Login' }).click();
  // The old password has to fail before the new one is tried, or the test would not show that the
  // reset replaced it.
  await signIn(page, noor, 'Lanterns4');
  await expect(page.getByText('Invalid password')).toBeVisible();
  await signIn(page, noor, 'Lanterns5');
  await expect(overview(page)).toBeVisible();

  await page.goto(reset);
  await expect(page.getByRole('heading', { name: 'Link No Longer Valid' })).toBeVisible();
  await expectAccessible(page);
});

test('who may not see a page is told so, signed in or not', async ({ browser }) => {
  // Without `as` the device has no session, so the page has to offer the way to the login.
  const page = await open(browser, { path: '/access-denied' });
  await expect(page.getByRole('heading', { name: 'Access Denied' })).toBeVisible();
  await expectAccessible(page);
  await page.getByRole('link', { name: 'Go to Login' }).click();
  await expect(fieldOf(page, 'Password')).toBeVisible();
  await page.goto('/geofence-violation');
  await expect(page.getByRole('button', { name: 'Try Again' })).toBeVisible();
  await expectAccessible(page);
  await page.goto('/login');
  await signIn(page, 'caregiver');
  await expect(overview(page)).toBeVisible();
  // Loads the app anew, so the session has to come from what the browser stored. The same heading
  // now comes with a link to the overview instead of the login.
  await page.goto('/admin');
  await expect(page.getByRole('heading', { name: 'Access Denied' })).toBeVisible();
  await page.getByRole('link', { name: 'Go to Overview' }).click();
  await expect(overview(page)).toBeVisible();
});
