/*
 * Declares the requests that the pages, forms and the modal for medication destruction can make,
 * and the selectors for the records involved. Each group of actions belongs to one page, form or
 * modal, so the same request can appear in several groups. Setting items aside is shared between
 * the item form and the inventory modal, which therefore send the same payload.
 */
import { MedicationDestructionItem } from '../../data/entities/records';
import { entitySelectors } from '../../data/entities/slice';
import { ask, paramsProps, pageEvents, New } from '../../data/requests/page-events';

/** Several items can be set aside at once. */
const newItems = ask.create('medicationDestructionItems', {
  payload: paramsProps<{ data: readonly Partial<MedicationDestructionItem>[] }>(),
  // The list travels under its own key in a single request, so one action covers any number of
  // items. The params are passed on as they are.
  prepare: ({ data, params }) => ({ medicationDestructionItems: data, params }),
});

/**
 * Items and destructions are loaded by separate requests. Creating a destruction refers to
 * existing items by id, so they have to be set aside first.
 */
export const DashboardMedicationDestructionPageActions = pageEvents('Dashboard Medication Destruction Page', {
  'Load Medication Destruction Items': ask.load('medicationDestructionItems'),
  'Load Medication Destructions': ask.load('medicationDestructions'),
  /** `items` are the ids of the items to destroy. */
  'Create Medication Destruction': ask.create('medicationDestructions', {
    payload: paramsProps<New<'medicationDestructions', { items: readonly string[] }>>(),
  }),
  'Update Medication Destruction': ask.update('medicationDestructions'),
  'Delete Medication Destruction': ask.delete('medicationDestructions'),
  'Delete Medication Destruction Item': ask.delete('medicationDestructionItems'),
});
/**
 * The three searches supply residents, medications and inventory items. Creation takes a list,
 * while an update changes one item.
 */
export const MedicationDestructionItemFormActions = pageEvents('Medication Destruction Item From', {
  'Load Residents': ask.search('residents'),
  'Load Medications': ask.search('medications'),
  'Load Inventory Items': ask.search('medicationInventoryItems'),
  'Create Medication Destruction Items': newItems,
  'Update Medication Destruction Item': ask.update('medicationDestructionItems'),
});
export const MedicationDestructionFormActions = pageEvents('Medication Destruction From', {
  'Update Medication Destruction': ask.update('medicationDestructions'),
});
/**
 * Reuses newItems, so a change to its payload affects the item form as well.
 */
export const InventoryItemDestructionModalActions = pageEvents('Inventory Item Destruction Modal', {
  'Create Medication Destruction Items': newItems,
});
export const DestructionMethodsListPageActions = pageEvents('Destruction Methods List Page', {
  'Delete Destruction Method': ask.delete('destructionMethods'),
});
export const DestructionMethodFormPageActions = pageEvents('Destruction Method Form Page', {
  'Create Destruction Method': ask.create('destructionMethods'),
  'Update Destruction Method': ask.update('destructionMethods'),
});

/**
 * The plain selectors of each table, without joins: a destruction does not come with its items or
 * its method.
 */
export const MedicationDestructionsSelectors = entitySelectors('medicationDestructions');
export const DestructionMethodsSelectors = entitySelectors('destructionMethods');
export const MedicationDestructionItemsSelectors = entitySelectors('medicationDestructionItems');
