/*
 * Supplies tests with the app's pages, records to open them with, and a way to read them once they
 * have loaded. The patterns hold placeholders such as :residentId; idsOf looks up a value for
 * each, and urlOf puts the values in. settledText then reads whatever page is open. A new
 * placeholder needs a value from idsOf under the same name.
 */
import { expect, type Page } from '@playwright/test';
import type { Client } from '../server/test/client.ts';

/** All pages that load something, by area: a new page needs a line here. */
export const PAGES = {
  residents: ['/residents/list', '/residents/groups', '/residents/reports', '/residents/:residentId/facesheet'],
  medications: [
    '/residents/:residentId/medications',
    '/residents/:residentId/medications/:batchId/info',
    '/residents/:residentId/medications/:batchId/inventory',
    '/residents/:residentId/medications/:batchId/inventory-items/:itemId',
  ],
  'the administration record': [
    '/residents/:residentId/medications/mar/summary',
    '/residents/:residentId/medications/mar/:batchId/tasks',
    '/residents/:residentId/medications/mar/:batchId/tasks/:taskId',
    '/residents/:prnResidentId/medications/mar/:prnBatchId/prns',
    '/residents/:prnResidentId/medications/mar/:prnBatchId/prns/:prnId',
  ],
  'the overview': [
    '/dashboard/overview/missed-medications',
    '/dashboard/overview/missed-care-tasks',
    '/dashboard/overview/missed-bowel-movements',
    '/dashboard/overview/open-incident-reports',
    '/dashboard/overview/expired-inventory-items',
    '/dashboard/overview/expiring-inventory-items',
  ],
  'the dashboard': [
    '/dashboard/medications/tasks',
    '/dashboard/medications/resident-tasks?residentId=:residentId',
    '/dashboard/medications/prn',
    '/dashboard/medications/narcotics',
    '/dashboard/medications/residents/:residentId/:batchId/info',
    '/dashboard/medications/destructions',
    '/dashboard/medications/review',
    '/dashboard/ordering/to-order',
    '/dashboard/ordering/orders',
    '/dashboard/ordering/orders/:orderId',
  ],
  documents: [
    '/documents/overview',
    '/documents/overview/doc-details/:documentId/info',
    '/documents/overview/doc-details/:documentId/form',
    '/documents/library',
    '/documents/library/:documentTemplateId',
    '/residents/:residentId/documents/tracking',
    '/residents/:residentId/documents/packets',
  ],
  'the notebook': [
    '/residents/:residentId/notebook/logs',
    '/residents/:residentId/notebook/events',
    '/residents/:residentId/notebook/notes',
    '/residents/:residentId/notebook/behaviors',
    '/residents/:residentId/notebook/behaviors/logs',
    '/residents/:residentId/notebook/activity-outings',
    '/residents/:residentId/notebook/blood-pressure',
    '/dashboard/notebook/residents',
    '/dashboard/notebook/general',
  ],
  care: [
    '/dashboard/care',
    '/residents/:residentId/careplan',
    '/residents/:careResidentId/careplan/:careItemId/info',
    '/residents/:careResidentId/careplan/:careItemId/car',
    '/residents/:careResidentId/careplan/caretask/:careTaskId',
  ],
  'the facility': [
    '/facilities/:facilityId/profile',
    '/facilities/:facilityId/contacts',
    '/facilities/:facilityId/lists/activities',
    '/facilities/:facilityId/lists/diets',
    '/facilities/:facilityId/settings/missed-medication-alert',
  ],
  staff: [
    '/staff/list',
    '/staff/groups',
    '/staff/:facilityUserId/profile',
    '/facilities/:facilityId/roles',
    '/facilities/:facilityId/roles/:roleId',
  ],
  communication: ['/communication/announcements'],
};

/** Records of which there are some on every page. */
export async function idsOf(manager: Client): Promise<Record<string, string>> {
  // The limit comes last and so overrides one in the query. Without a match the result is
  // undefined, and reading its fields below throws, which stops a test before it opens an address
  // that leads nowhere.
  const first = async (path: string, query: object) => (await manager.find(path, { ...query, $limit: 1 })).data[0];
  const medication = await first('medications', { genericName: 'Gabapentin', active: true });
  const { residentId, batchId } = medication;
  // Item and task are looked up by the medication's batch, because the patterns combine their ids
  // with its residentId and batchId in one address.
  const item = await first('medication-inventory-items', { medicationBatchId: batchId });
  const task = await first('medication-tasks', { medicationBatchId: batchId, currentState: 'pass' });
  const prn = await first('prns', {});
  const { id: orderId } = await first('medication-orders', {});
  const { id: roleId, facilityId } = await first('roles', { name: 'Caregiver' });
  const { id: facilityUserId } = await first('facility-users', { firstName: 'Alex' });
  const { id: documentId, documentTemplateId } = await first('documents', { code: 'LIC 601' });
  // This record may belong to another resident and batch, so its ids get names of their own and
  // don't overwrite residentId and batchId. The care task below is treated the same way.
  const prnIds = { prnId: prn.id, prnResidentId: prn.residentId, prnBatchId: prn.medicationBatchId };
  const careTask = await first('care-tasks', { currentState: 'completed' });
  const { id: careTaskId, residentId: careResidentId, carePlanItemId: careItemId } = careTask;
  const staffIds = { facilityId, facilityUserId, roleId };
  return {
    residentId,
    batchId,
    itemId: item.id,
    taskId: task.id,
    documentId,
    documentTemplateId,
    orderId,
    ...prnIds,
    careTaskId,
    careResidentId,
    careItemId,
    ...staffIds,
  };
}

/**
 * With residentId 7 and batchId 12, /residents/:residentId/medications/:batchId/info becomes
 * /residents/7/medications/12/info. Placeholders in a query string are filled in too. A name
 * without an id would put the word undefined into the address.
 */
export const urlOf = (pattern: string, ids: Record<string, string>) =>
  pattern.replace(/:(\w+)/g, (_, name: string) => ids[name]!);

export const content = (page: Page) => page.locator('#main-content');

/** What a page says in the end: parts of it load after others. */
export async function settledText(page: Page) {
  // Kept outside isSettled so that each poll can compare with the one before. An empty page
  // without a loading status equals this start value and settles at the first poll, so a caller
  // that expects text has to wait for some beforehand.
  let text = '';
  const isSettled = async () => {
    const before = text;
    // first: what arrives in between would be missing in the text
    const isLoading = await content(page)
      .getByRole('status', { name: /^Loading/ })
      .count();
    text = await content(page).innerText();
    return !isLoading && text === before;
  };
  // Polls follow each other after 150 ms. If they read A, AB and AB, the third one ends the wait,
  // provided that no loading status was there when it began.
  await expect.poll(isSettled, { intervals: [150] }).toBe(true);
  return text;
}
