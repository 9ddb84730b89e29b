import { createActionGroup } from '@ngrx/store';
import { ask, paramsProps } from '../../data/requests/requests';
import { ById, Change, New, search } from '../shared/payloads';

type Item = 'medicationInventoryItems';
type Count = 'medicationInventoryItemCounts';
const notUpdated = { errorMessages: { title: 'Update Inventory Item Failed' } };
/** Makes it the current item, marks it as empty or as not empty. */
export const changeItem = () => paramsProps<Change<Item>>(notUpdated);
const saveItem = () =>
  paramsProps<Change<Item>>({ ...notUpdated, toast: 'Medication Inventory Item updated successfully!' });

export const MedicationDetailInventoryPageActions = createActionGroup({
  source: 'Medication Detail Inventory Page',
  events: {
    'Fetch Medication Detail Page Info': paramsProps<object>(),
    'Change Current Inventory': changeItem(),
    'Mark Inventory Empty': changeItem(),
    'Mark Inventory Not Empty': changeItem(),
    'Delete Medication Inventory Item': paramsProps<ById>(),
  },
});
export const InventoryItemDetailPageActions = createActionGroup({
  source: 'Inventory Item Detail Page',
  events: {
    'Fetch Medication Inventory Item': paramsProps<ById>(),
    'Change Current Inventory': changeItem(),
    'Mark Inventory Empty': changeItem(),
    'Mark Inventory Not Empty': changeItem(),
    'Delete Medication Inventory Item': paramsProps<ById>(),
    'Delete Medication Inventory Item Count': paramsProps<ById>(),
  },
});
export const NarcoticCountListPageActions = createActionGroup({
  source: 'Narcotic Count List Page',
  events: {
    'Get Medications': paramsProps<object>(),
    'Mark Inventory Empty': changeItem(),
    'Delete Medication Inventory Item Count': paramsProps<ById>(),
  },
});
export const ExpiredInventoryItemsPageActions = createActionGroup({
  source: 'Expired Inventory Items Page',
  events: {
    'Load Expired Inventory Items': paramsProps<object>(),
    'Load Expiring Inventory Items': paramsProps<object>(),
    'Load Medications': paramsProps<object>(),
    'Mark Inventory Empty': changeItem(),
  },
});
export const NewMedicationInventoryFormActions = createActionGroup({
  source: 'New Medication Inventory Form',
  events: {
    'Load Pharmacies': paramsProps<object>(),
    'Get Resident Medical Professionals': ({ residentId }: { residentId: string }) => ({
      params: { query: { residentId, $eager: { medicalProfessional: true } } },
    }),
    'Get Last Medication Inventory Item': paramsProps<object>(),
    'Create Medication Inventory Item': paramsProps<New<Item>>({
      toast: 'Medication Inventory Item created successfully!',
      errorMessages: { title: 'Create Inventory Item Failed' },
    }),
    'Update Medication Inventory Item': saveItem(),
  },
});
export const InventoryPickerPageActions = createActionGroup({
  source: 'Inventory Picker Page',
  events: { 'Change Inventory Item': saveItem() },
});
export const InventoryItemCountModalActions = createActionGroup({
  source: 'Inventory Item Count Modal',
  events: {
    'Create Medication Inventory Item Count': paramsProps<New<Count>>(),
    'Update Medication Inventory Item Count': paramsProps<Change<Count>>(),
  },
});

const detail = MedicationDetailInventoryPageActions;
const item = InventoryItemDetailPageActions;
const narcotics = NarcoticCountListPageActions;
const expired = ExpiredInventoryItemsPageActions;
const form = NewMedicationInventoryFormActions;

export const inventoryRequests = [
  ask(detail.fetchMedicationDetailPageInfo).get('medications'),
  ask(narcotics.getMedications).get('medications', search),
  ask(expired.loadMedications).load('medications'),
  ask(expired.loadExpiredInventoryItems).load('medicationInventoryItems'),
  ask(expired.loadExpiringInventoryItems).load('medicationInventoryItems'),
  ask(item.fetchMedicationInventoryItem).fetch('medicationInventoryItems'),
  ask(form.getLastMedicationInventoryItem).get('medicationInventoryItems'),
  ask(form.loadPharmacies).load('pharmacies'),
  ask(form.getResidentMedicalProfessionals).get('residentMedicalProfessionals', search),
  ask(form.createMedicationInventoryItem).create('medicationInventoryItems'),
  ...[
    ask(detail.changeCurrentInventory),
    ask(detail.markInventoryEmpty),
    ask(detail.markInventoryNotEmpty),
    ask(item.changeCurrentInventory),
    ask(item.markInventoryEmpty),
    ask(item.markInventoryNotEmpty),
    ask(narcotics.markInventoryEmpty),
    ask(expired.markInventoryEmpty),
    ask(form.updateMedicationInventoryItem),
    ask(InventoryPickerPageActions.changeInventoryItem),
  ].map((asked) => asked.update('medicationInventoryItems')),
  ask(detail.deleteMedicationInventoryItem).delete('medicationInventoryItems'),
  ask(item.deleteMedicationInventoryItem).delete('medicationInventoryItems'),
  ask(InventoryItemCountModalActions.createMedicationInventoryItemCount).create('medicationInventoryItemCounts'),
  ask(InventoryItemCountModalActions.updateMedicationInventoryItemCount).update('medicationInventoryItemCounts'),
  ask(item.deleteMedicationInventoryItemCount).delete('medicationInventoryItemCounts'),
  ask(narcotics.deleteMedicationInventoryItemCount).delete('medicationInventoryItemCounts'),
];
