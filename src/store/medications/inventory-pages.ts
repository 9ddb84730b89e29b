/*
 * Names the events with which the pages about packages and their counts ask the server for
 * something. Changes to a package go through one of two shared requests, which differ in whether
 * they bring a text for success. Where an event has no payload function, the page itself supplies
 * the ids, changes or query.
 */
import { ask, paramsProps, pageEvents, New, Change } from '../../data/requests/page-events';

/**
 * These names pick the record type for `New` and `Change` below, so that payloads are checked
 * against the right entity.
 */
type Item = 'medicationInventoryItems';
type Count = 'medicationInventoryItemCounts';
const notUpdated = { errorMessages: { title: 'Update Inventory Item Failed' } };
/** Makes an item the current one, or marks it as empty or not empty. */
export const changeItem = ask.update('medicationInventoryItems', { params: notUpdated });
/**
 * Takes over the title for failures and adds a toast. It serves the events that save a form or a
 * picked package, while `changeItem` sets no toast.
 */
const saveItem = ask.update('medicationInventoryItems', {
  params: { ...notUpdated, toast: 'Medication Inventory Item updated successfully!' },
});

/**
 * Three of these events are the same request. Only their texts and the changes that the page sends
 * tell them apart.
 */
export const MedicationDetailInventoryPageActions = pageEvents('Medication Detail Inventory Page', {
  'Fetch Medication Detail Page Info': ask.get('medications'),
  'Get Medication Versions': ask.search('medications'),
  'Get Medication Inventory Items': ask.search('medicationInventoryItems'),
  'Change Current Inventory': changeItem,
  'Mark Inventory Empty': changeItem,
  'Mark Inventory Not Empty': changeItem,
  'Delete Medication Inventory Item': ask.delete('medicationInventoryItems'),
});
export const InventoryItemDetailPageActions = pageEvents('Inventory Item Detail Page', {
  'Fetch Medication Inventory Item': ask.fetch('medicationInventoryItems'),
  'Change Current Inventory': changeItem,
  'Mark Inventory Empty': changeItem,
  'Mark Inventory Not Empty': changeItem,
  'Delete Medication Inventory Item': ask.delete('medicationInventoryItems'),
  'Delete Medication Inventory Item Count': ask.delete('medicationInventoryItemCounts'),
});
export const NarcoticCountListPageActions = pageEvents('Narcotic Count List Page', {
  'Get Medications': ask.search('medications'),
  'Get Open Counts': ask.search('medicationInventoryItemCounts'),
  'Mark Inventory Empty': changeItem,
  'Delete Medication Inventory Item Count': ask.delete('medicationInventoryItemCounts'),
});
/**
 * Expired and expiring packages are loaded by the same kind of request; the page has to send the
 * query that separates them.
 */
export const ExpiredInventoryItemsPageActions = pageEvents('Expired Inventory Items Page', {
  'Load Expired Inventory Items': ask.load('medicationInventoryItems'),
  'Load Expiring Inventory Items': ask.load('medicationInventoryItems'),
  'Mark Inventory Empty': changeItem,
});
export const NewMedicationInventoryFormActions = pageEvents('New Medication Inventory Form', {
  'Load Pharmacies': ask.load('pharmacies'),
  'Get Medication Versions': ask.search('medications'),
  'Get Resident Medical Professionals': ask.search('residentMedicalProfessionals', {
    // The page gives just the resident. The professionals are loaded along with the links to them,
    // so no second request is needed for their details.
    payload: ({ residentId }: { residentId: string }) => ({
      params: { query: { residentId, $eager: { medicalProfessional: true } } },
    }),
  }),
  'Fetch Prescriber': ask.fetch('medicalProfessionals'),
  'Get Last Medication Inventory Item': ask.get('medicationInventoryItems'),
  'Create Medication Inventory Item': ask.create('medicationInventoryItems', {
    payload: paramsProps<New<Item>>({
      toast: 'Medication Inventory Item created successfully!',
      errorMessages: { title: 'Create Inventory Item Failed' },
    }),
  }),
  'Update Medication Inventory Item': saveItem,
});
/** Before a package is marked as empty. */
export const SelectDatePopoverActions = pageEvents('Select Date Popover', {
  'Get Medication Versions': ask.search('medications'),
  'Fetch Medication Inventory Item': ask.fetch('medicationInventoryItems'),
});
export const InventoryPickerPageActions = pageEvents('Inventory Picker Page', {
  'Change Inventory Item': saveItem,
});
/**
 * Without arguments, `paramsProps` gets no texts here, unlike the creation of a package above,
 * which passes a toast and a title for failures.
 */
export const InventoryItemCountModalActions = pageEvents('Inventory Item Count Modal', {
  'Fetch Medication Inventory Item': ask.fetch('medicationInventoryItems'),
  'Create Medication Inventory Item Count': ask.create('medicationInventoryItemCounts', {
    payload: paramsProps<New<Count>>(),
  }),
  'Update Medication Inventory Item Count': ask.update('medicationInventoryItemCounts', {
    payload: paramsProps<Change<Count>>(),
  }),
});
