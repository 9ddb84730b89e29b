import { expect } from '@playwright/test';
import { fieldOf, open, test } from './app.ts';

test('a start that gets stuck offers to try again', async ({ browser }) => {
  const page = await open(browser, { path: '/login' });
  const again = page.getByRole('button', { name: 'Try again' });
  await page.clock.install();
  await page.route('**/main-*.js', (route) => route.abort());
  await page.reload({ waitUntil: 'domcontentloaded' });
  await page.clock.runFor(14_000);
  await expect(again).toBeHidden();
  await page.clock.runFor(2000);
  await page.unroute('**/main-*.js');
  await again.click();
  await expect(fieldOf(page, 'Password')).toBeVisible();
  await page.clock.runFor(16_000);
  await expect(again).toHaveCount(0);
});
