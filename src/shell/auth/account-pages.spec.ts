/*
 * Tests the pages for a new password, a forgotten password and an invitation through their DOM:
 * fields are typed into, buttons pressed and the text read. `show` creates a page with a fake
 * server and fake overlays and returns the helpers for this. The tests answer or fail the requests
 * themselves, and so decide when and in which order that happens. Signing up goes to a mock
 * instead of the fake server.
 */
import { Type } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import { ApiClientService } from '../../data/server/api-client.service';
import { AuthenticationService } from '../../data/session/authentication.service';
import { FakeServer } from '../../data/testing/fake-server';
import { OverlayService } from '../../ui/overlay/overlay.service';
import ForgotPasswordPage from './forgot-password.page';
import ResetPasswordPage from './reset-password.page';
import SignupPage from './signup.page';

/**
 * Toast texts and failure titles in the order in which they were shown.
 */
const told: string[] = [];
/**
 * `busy` returns a function because its caller gets one to end the busy state; here it does
 * nothing.
 */
const overlays = {
  showToast: async (_: string, text: string) => void told.push(text),
  busy: () => () => undefined,
  failed: async (_: unknown, { title }: { title: string }) => void told.push(title),
};
/**
 * Shared by the tests of this file and not reset between them here, so its calls add up.
 */
const signup = vi.fn();

/**
 * The inputs are set before this returns, as `give` runs up to its first `await` at once. Its
 * promise is handed out as `ready` and not awaited here, so a test can catch the first request
 * while the page is still waiting for it.
 */
function show(page: Type<unknown>, inputs: Record<string, unknown> = {}) {
  const server = new FakeServer();
  TestBed.configureTestingModule({
    providers: [
      provideRouter([]),
      { provide: ApiClientService, useValue: server },
      { provide: OverlayService, useValue: overlays },
      { provide: AuthenticationService, useValue: { signup } },
    ],
  });
  const fixture = TestBed.createComponent(page);
  const element = fixture.nativeElement as HTMLElement;
  const give = async (more: Record<string, unknown>) => {
    for (const [name, value] of Object.entries(more)) fixture.componentRef.setInput(name, value);
    await fixture.whenStable();
  };
  return {
    server,
    give,
    /** The server action in the latest request. */
    action: () => server.last.params.query!.$actions![0] as Record<string, unknown>,
    // The comma expression waits first and reads the text afterwards.
    text: async () => (await fixture.whenStable(), element.textContent),
    // The keys are ids of inputs. Setting `value` from code fires no event, so `input` reports the
    // text and `blur` that the field was left. An unknown id throws.
    async type(fields: Record<string, string>) {
      await fixture.whenStable();
      for (const [id, value] of Object.entries(fields)) {
        const field = element.querySelector<HTMLInputElement>(`input#${id}`)!;
        field.value = value;
        field.dispatchEvent(new Event('input'));
        field.dispatchEvent(new Event('blur'));
      }
      await fixture.whenStable();
    },
    // Finds the button by its whole trimmed text and throws if there is none, so a press also
    // proves that the button is there.
    async press(name: string) {
      await fixture.whenStable();
      [...element.querySelectorAll('button')].find((button) => button.textContent.trim() === name)!.click();
      await fixture.whenStable();
    },
    ready: give(inputs),
  };
}

// Emptied in place, because `overlays` pushes to this very array. Messages of an earlier test
// would otherwise break the exact comparisons below.
beforeEach(() => (told.length = 0));

describe('the page for a new password', () => {
  it.each([
    ['expired-token-error', 'Reset Link Expired'],
    ['not-found', 'Link No Longer Valid'],
    ['no-connection', 'No connection to the server'],
    ['general-error', 'An error occurred'],
  ])('says what is wrong with the link: %s', async (className, heading) => {
    const page = show(ResetPasswordPage, { token: 'a.b' });
    // The request follows the token with some delay, hence the polling.
    await expect.poll(() => page.action()).toEqual({ validateResetToken: { resetToken: 'a.b' } });
    await page.server.last.fail({ className, message: 'No' });
    expect(await page.text()).toContain(heading);
  });

  it('asks nothing without a token, and anew for another one', async () => {
    const page = show(ResetPasswordPage);
    await page.ready;
    expect(await page.text()).toContain('An error occurred');
    expect(page.server.calls).toHaveLength(0);
    void page.give({ token: 'first' });
    await expect.poll(() => page.server.calls).toHaveLength(1);
    void page.give({ token: 'second' });
    await expect.poll(() => page.server.calls).toHaveLength(2);
    // The answers come in reverse: the second token is accepted, then the first one fails. The
    // late failure must not replace the form.
    await page.server.calls[1]!.answer({});
    await page.server.calls[0]!.fail({ className: 'not-found' });
    expect(await page.text()).toContain('Confirm Password');
  });

  it('takes a good password only, and keeps it when no answer comes', async () => {
    const page = show(ResetPasswordPage, { token: 'a.b' });
    await expect.poll(() => page.server.calls).toHaveLength(1);
    await page.server.last.answer({});
    // The first password has no capital letter and differs from the second in "g" and "G". The
    // press below must send nothing, so the count stays at 1, the check of the link.
    await page.type({ newPassword: 'abcdefg1', confirmPassword: 'abcdefG1' });
    expect(await page.text()).toContain('Passwords do not match');
    await page.press('Reset Password');
    expect(page.server.calls).toHaveLength(1);

    // Only this field is typed again; the confirmation still holds the same text from before.
    await page.type({ newPassword: 'abcdefG1' });
    await page.press('Reset Password');
    expect(page.action()).toEqual({ resetPwdLong: { token: 'a.b', newPassword: 'abcdefG1' } });
    // After a timeout nobody knows whether the password was changed. The next press works without
    // typing again, which shows that the fields were kept.
    await page.server.last.fail({ className: 'timeout' });
    expect(await page.text()).toContain('may already work');
    await page.press('Reset Password');
    await page.server.last.answer({});
    expect(await page.text()).toContain('Password Reset Successful!');
  });
});

describe('the page for a forgotten password', () => {
  it('asks once for two presses, and says why it was refused', async () => {
    const page = show(ForgotPasswordPage);
    await page.type({ email: 'Ann@Example.org' });
    // Not awaited, so that the second press comes before the first has been answered.
    void page.press('Reset My Password');
    await page.press('Reset My Password');
    expect(page.server.calls).toHaveLength(1);
    expect(page.action()).toEqual({ sendResetPwd: { email: 'ann@example.org' } });
    await page.server.last.fail({ className: 'not-found', message: 'User not found.' });
    expect(await page.text()).toContain('Email not found');
    expect(told).toEqual(['Email not found']);
    // invited in the meantime
    await page.press('Reset My Password');
    // The count goes from 1 to 2: a refused address may be sent again unchanged.
    expect(page.server.calls).toHaveLength(2);
    await page.server.last.fail({ className: 'not-found', message: 'User not found.' });

    // For this error the server's own message is shown, whereas "not-found" gets the page's
    // wording.
    await page.type({ email: 'ann@example.net' });
    await page.press('Reset My Password');
    await page.server.last.fail({ className: 'too-many-requests', message: 'Too many letters today' });
    expect(await page.text()).toContain('Too many letters today');
  });
});

describe('the page for an invitation', () => {
  it('signs up with what the link and the form say, and with nothing else', async () => {
    const page = show(SignupPage, { token: 'a.b' });
    await expect.poll(() => page.server.calls).toHaveLength(1);
    await page.server.last.answer({ status: 'Valid', user: { firstName: 'Noor', lastName: null } });
    await page.type({ password: 'abcdefG1', confirmPassword: 'abcdefG1' });
    await page.press('Sign Up');
    // The invitation had no last name, so the form is refused until one is typed.
    expect(told).toEqual(['Please fix the invalid fields']);
    await page.type({ lastName: 'Haddix ' }); // phones add a space
    signup.mockRejectedValueOnce({ className: 'bad-request', message: 'Not today' });
    await page.press('Sign Up');
    const person = { firstName: 'Noor', lastName: 'Haddix', password: 'abcdefG1' };
    // Comparing the whole list of calls also proves that the refused press did not sign up, and
    // that the space after "Haddix" and the confirmation were not sent.
    expect(signup.mock.calls).toEqual([[{ signupToken: 'a.b', ...person }]]);
    expect(await page.text()).toContain('Not today');
    expect(told).toContain('Signup Failed');
  });

  it('offers a new invitation for one that has expired, and says when that fails', async () => {
    const page = show(SignupPage, { token: 'a.b', facilityId: 'f' });
    await expect.poll(() => page.server.calls).toHaveLength(1);
    await page.server.last.answer({ status: 'Expired' });
    await page.press('Send me a new invitation');
    expect(page.action()).toEqual({ requestNewInvitation: { signupToken: 'a.b', facilityId: 'f' } });
    await page.server.last.fail({ className: 'no-connection', message: 'There is no connection' });
    expect(await page.text()).toContain('There is no connection');
    // The button must still be there after the failure.
    await page.press('Send me a new invitation');
    await page.server.last.answer({});
    expect(await page.text()).toContain('Your invitation has been sent!');
  });
});
