/*
 * Builds one test per area in PAGES that refuses a page's requests one at a time and checks that
 * the page reports the failure instead of denying that anything exists. An undisturbed visit comes
 * first: it yields the page's own events and the denials that are true, and the later visits are
 * measured against both.
 */
import { expect, type Page } from '@playwright/test';
import { open, overview, test, tryAgain } from './app.ts';
import { content, idsOf, PAGES, settledText, urlOf } from './pages.ts';

/** The overview, where every sign-in leads, may still be counting when the next page opens. */
const isOfOthers = (event: string) => /^\[(Address|Dashboard Overview Page)\]/.test(event);

const failure = (page: Page) => content(page).getByRole('alert').filter({ hasText: 'could not be loaded' });

/** The lines in which a page says that there is nothing. */
async function denials(page: Page) {
  const lines = (await settledText(page)).split('\n');
  // "No appointments" and "There are no care tasks" both count as denials. "10 tasks" and "Notes"
  // do not, because the word boundary must follow the whole word or the lone zero.
  return lines.filter((line) =>
    /^(0|no|none|nothing|nobody)\b|\b(is|are|has|have) (no|not)\b|\bwas deleted\b/i.test(line),
  );
}

for (const [area, urls] of Object.entries(PAGES))
  test(`with each of its requests refused, no page of ${area} says that there is nothing`, async ({
    browser,
    manager,
  }) => {
    const page = await open(browser, { as: 'admin' });
    // A response without JSON becomes undefined, so the switches can share this helper with the
    // lists of reads.
    const tell = async (path: string) => (await page.request.post(path)).json().catch(() => undefined);
    const refuse = (event = '') => tell(`/test/refuse?event=${encodeURIComponent(event)}`);
    const ids = await idsOf(manager);
    await expect(overview(page)).toBeVisible();
    const ofEveryPage: string[] = await tell('/test/reads');

    for (const pattern of urls) {
      await test.step(pattern, async () => {
        await page.goto(urlOf(pattern, ids));
        await expect(content(page).locator('h1').last()).toBeVisible();
        await expect(content(page).locator('vrm-load-state')).not.toHaveCount(0);
        const said = await denials(page);
        const reads: string[] = await tell('/test/reads');
        // Events that the landing page also reads cannot be told apart from its leftovers, so they
        // are not refused here.
        const own = reads.filter((event) => !ofEveryPage.includes(event) && !isOfOthers(event));
        // Without this, a page with no events of its own would skip the loop and pass untested.
        expect(own).not.toEqual([]);

        for (const event of own) {
          await refuse(event);
          await page.reload();
          await expect(failure(page).first(), event).toBeVisible();
          await expect(failure(page).first().getByRole('button', { name: 'Try Again' })).toBeVisible();
          expect(
            (await denials(page)).filter((line) => !said.includes(line)),
            event,
          ).toEqual([]);
        }
        await refuse();
        // There was no reload since the last refusal, so its failure is still on screen and the
        // retry has to clear it in place.
        await tryAgain(failure(page).first());
        await settledText(page);
        await expect(failure(page)).toHaveCount(0);
        // The answer is dropped: the call is made so that reads of this page are not taken for the
        // next one's.
        await tell('/test/reads');
      });
    }
  });
