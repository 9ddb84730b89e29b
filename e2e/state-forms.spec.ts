import { expect, type Browser, type Locator, type Page } from '@playwright/test';
import type { Client } from '../server/test/client.ts';
import { desktop, expectAccessible, fieldOf, linkFor, open, phone, signIn, test } from './app.ts';

const act = (...$actions: object[]) => ({ $actions });

/** A new document of a new resident, with the people who sign it. */
async function documentFrom(manager: Client, code: string, signers: Record<string, string> = {}) {
  const [collection] = (await manager.find('library-collections', { name: 'Care and Incident Forms' })).data;
  const installed = { collectionIds: [collection.id], level: 'fac' };
  await manager.create('installed-library-collections', installed).catch(() => 'another test step has done so');
  const [template] = (await manager.find('document-templates', { code })).data;
  const resident = await manager.create('residents', {
    ...{ firstName: 'Nell', lastName: 'Arden', genderId: 'female', birthDate: '1940-05-06T00:00:00.000Z' },
  });
  const creation = act({ createDocumentFromTemplate: { templateId: template.id } });
  const document = await manager.create('documents', { residentId: resident.id }, creation);
  const people = Object.entries(signers).map(([firstName, role]) => {
    const identity = { firstName, lastName: 'Moss', email: `${firstName.toLowerCase()}@example.org` };
    return { identity, participant: { documentId: document.id, role, signerIdentity: { ...identity, schemaVersion: 1 } } };
  });
  const steps = [
    { createFacilityUsers: { facilityUsers: people.map(({ identity }) => identity) } },
    { manageParticipants: { create: people.map(({ participant }) => participant) } },
    { notifyParticipants: { participants: people.map(({ identity }) => ({ ...identity, documentIds: [document.id] })) } },
  ];
  if (people.length) await manager.patch('document-participants', null, {}, act(...steps));
  return { ...document, url: `/residents/${resident.id}/documents/${document.id}/form` };
}

async function enter(browser: Browser, who: string, url: string, viewport = desktop) {
  const page = await open(browser, { viewport });
  await signIn(page, who);
  await page.waitForURL('**/dashboard/overview');
  await page.goto(url);
  await expect(page.locator('vrm-form-sheet')).toBeVisible();
  return page;
}

/** With a link from an email, on a device that never signed in. */
async function visit(browser: Browser, who: string, viewport = phone, page?: Page) {
  const visitor = page ?? (await open(browser, { viewport }));
  await visitor.goto(await linkFor(visitor, `${who.toLowerCase()}@example.org`, /^Documents from/));
  return visitor;
}
const openForm = async (page: Page) => {
  await page.getByRole('button', { name: /^LIC/ }).click();
  await expect(page.locator('vrm-form-sheet')).toBeVisible();
};

const footer = (page: Page) => page.locator('vrm-form-sheet footer');
const save = async (page: Page, name = 'Save') => {
  await footer(page).getByRole('button', { name, exact: true }).click();
  await expect(footer(page)).toContainText('Saved');
};
async function draw(page: Page) {
  await page.getByRole('button', { name: /^Sign as/ }).click();
  await page.getByRole('button', { name: 'Draw' }).click();
  const pad = (await page.locator('vrm-signature-pad canvas').boundingBox())!;
  await page.mouse.move(pad.x + 30, pad.y + 60);
  await page.mouse.down();
  for (let x = 30; x < 230; x += 10) await page.mouse.move(pad.x + x, pad.y + 60 + (x % 40));
  await page.mouse.up();
}
const confirmSignature = (page: Page) => page.getByRole('button', { name: 'Sign', exact: true }).click();
const signed = (page: Page) => page.getByText('Document signed successfully!');

test('a representative and a physician sign through their links; staff see each signature, then nobody changes it', async ({
  browser,
  manager,
}) => {
  const document = await documentFrom(manager, 'LIC 602A', { Leila: 'residentRep', Omar: 'physician' });
  const staff = await enter(browser, 'admin', document.url);
  const leila = await visit(browser, 'Leila');
  await expect(leila.getByText('0 / 2 signed')).toBeVisible();
  await expectAccessible(leila);
  await openForm(leila);
  await expectAccessible(leila);
  await fieldOf(leila, 'Comments').fill('Likes the garden');
  await draw(leila);
  await expectAccessible(leila);
  await confirmSignature(leila);
  await footer(leila).getByRole('button', { name: 'Save & Sign' }).click();
  await expect(signed(leila)).toBeVisible();
  await expect(leila.getByText('1 / 2 signed')).toBeVisible();
  await expect(staff.getByRole('img', { name: 'Signature of Leila Moss' })).toBeVisible();
  await expect(fieldOf(staff, 'Comments')).toHaveValue('Likes the garden');

  const omar = await visit(browser, 'Omar', desktop);
  await openForm(omar);
  // a test without an answer is not signed as negative
  await expect(omar.getByRole('group', { name: 'TB Test Result' }).getByRole('button', { pressed: true })).toHaveCount(0);
  await omar.getByRole('button', { name: 'Sign as Omar Moss' }).click();
  await fieldOf(omar, 'Type your signature').fill('Omar Moss');
  await confirmSignature(omar);
  await footer(omar).getByRole('button', { name: 'Save & Sign' }).click();
  await expect(signed(omar)).toBeVisible();

  await expect(footer(staff)).toContainText('Signed & Completed');
  await expect(staff.locator('vrm-form-sheet').getByRole('textbox')).toHaveCount(0);
  await expect(staff.getByText('Likes the garden')).toBeVisible();
  await expectAccessible(staff);
  await staff.getByRole('button', { name: /^More options for LIC 602A/ }).click();
  await expect(staff.getByRole('menuitem', { name: 'Print Document' })).toBeVisible();
  await expect(omar.getByText('Everyone has signed this document.')).toBeVisible();
  await omar.getByRole('button', { name: /^More options/ }).click();
  await expect(omar.getByRole('menuitem', { name: 'Upload File' })).toHaveCount(0);
});
