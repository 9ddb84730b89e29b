import { createActionGroup } from '@ngrx/store';
import { MedicationDestructionItem } from '../../data/entities/records';
import { entitySelectors } from '../../data/entities/slice';
import { ask, paramsProps } from '../../data/requests/requests';
import { ById, Change, New, search } from '../shared/payloads';
import { selectGroups } from '../medications/indexes';

/** Several items are set aside at once. */
const newItems = paramsProps<{ data: readonly Partial<MedicationDestructionItem>[] }>;

export const DashboardMedicationDestructionPageActions = createActionGroup({
  source: 'Dashboard Medication Destruction Page',
  events: {
    'Load Medication Destruction Items': paramsProps<object>(),
    'Load Medication Destructions': paramsProps<object>(),
    /** Of the items with these ids. */
    'Create Medication Destruction': paramsProps<New<'medicationDestructions', { items: readonly string[] }>>(),
    'Update Medication Destruction': paramsProps<Change<'medicationDestructions'>>(),
    'Delete Medication Destruction': paramsProps<ById>(),
    'Delete Medication Destruction Item': paramsProps<ById>(),
  },
});
export const MedicationDestructionItemFormActions = createActionGroup({
  source: 'Medication Destruction Item From',
  events: {
    'Load Residents': paramsProps<object>(),
    'Load Medications': paramsProps<object>(),
    'Load Inventory Items': paramsProps<object>(),
    'Create Medication Destruction Items': newItems(),
    'Update Medication Destruction Item': paramsProps<Change<'medicationDestructionItems'>>(),
  },
});
export const MedicationDestructionFormActions = createActionGroup({
  source: 'Medication Destruction From',
  events: { 'Update Medication Destruction': paramsProps<Change<'medicationDestructions'>>() },
});
export const InventoryItemDestructionModalActions = createActionGroup({
  source: 'Inventory Item Destruction Modal',
  events: { 'Create Medication Destruction Items': newItems() },
});
export const DestructionMethodsListPageActions = createActionGroup({
  source: 'Destruction Methods List Page',
  events: { 'Delete Destruction Method': paramsProps<ById>() },
});
export const DestructionMethodFormPageActions = createActionGroup({
  source: 'Destruction Method Form Page',
  events: {
    'Create Destruction Method': paramsProps<New<'destructionMethods'>>(),
    'Update Destruction Method': paramsProps<Change<'destructionMethods'>>(),
  },
});

const page = DashboardMedicationDestructionPageActions;
const form = MedicationDestructionItemFormActions;

export const destructionRequests = [
  ask(page.loadMedicationDestructionItems).load('medicationDestructionItems'),
  ask(page.loadMedicationDestructions).load('medicationDestructions'),
  ask(page.createMedicationDestruction).create('medicationDestructions'),
  ask(page.updateMedicationDestruction).update('medicationDestructions'),
  ask(MedicationDestructionFormActions.updateMedicationDestruction).update('medicationDestructions'),
  ask(page.deleteMedicationDestruction).delete('medicationDestructions'),
  ask(page.deleteMedicationDestructionItem).delete('medicationDestructionItems'),
  // the form looks for a few records, and the page behind it needs the others
  ask(form.loadResidents).get('residents', search),
  ask(form.loadMedications).get('medications', search),
  ask(form.loadInventoryItems).get('medicationInventoryItems', search),
  ...[
    ask(form.createMedicationDestructionItems),
    ask(InventoryItemDestructionModalActions.createMedicationDestructionItems),
  ].map((asked) =>
    asked.create('medicationDestructionItems', {
      prepare: ({ data, params }) => ({ medicationDestructionItems: data, params }),
    }),
  ),
  ask(form.updateMedicationDestructionItem).update('medicationDestructionItems'),
  ask(DestructionMethodFormPageActions.createDestructionMethod).create('destructionMethods'),
  ask(DestructionMethodFormPageActions.updateDestructionMethod).update('destructionMethods'),
  ask(DestructionMethodsListPageActions.deleteDestructionMethod).delete('destructionMethods'),
];

const items = entitySelectors('medicationDestructionItems');

export const MedicationDestructionsSelectors = entitySelectors('medicationDestructions');
export const DestructionMethodsSelectors = entitySelectors('destructionMethods');
export const MedicationDestructionItemsSelectors = {
  ...items,
  selectAllByInventoryItemId: selectGroups(items.selectAll, 'medicationInventoryItemId'),
};
