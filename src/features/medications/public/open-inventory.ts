import { Medication, MedicationDestructionItem, MedicationInventoryItem } from '../../../data/entities/records';
import { InventoryCountVM, InventoryItemVM } from '../../../store/medications/inventory-views';
import { OverlayService } from '../../../ui/overlay/overlay.service';

export interface InventoryItemFormInputs {
  medication: Medication;
  /** What an order brought: then the pharmacy is known. */
  medicationOrderItem?: { id: string; pharmacyId: string | null };
  /** The one to change. */
  medicationInventoryItem?: MedicationInventoryItem;
}

/** Adds a package to a medication, or corrects one. Answers with the saved item. */
export const openInventoryItemForm = (overlay: OverlayService, inputs: InventoryItemFormInputs) =>
  overlay.showModal<MedicationInventoryItem>(
    () => import('../inventory/inventory-item.form').then(({ VrmInventoryItemFormPage }) => VrmInventoryItemFormPage),
    inputs,
    { size: 'md-tall' },
  );

export interface DestructionInputs {
  medication: Medication;
  /** From which something is set aside, in the order in which they are shown. */
  inventoryItems: readonly InventoryItemVM[];
}

/** Sets aside what is to be destroyed. Answers with something only if that was done. */
export const openDestruction = (overlay: OverlayService, inputs: DestructionInputs) =>
  overlay.showModal<object>(
    () =>
      import('../inventory/destruction.form').then(
        ({ VrmInventoryItemDestructionModal }) => VrmInventoryItemDestructionModal,
      ),
    inputs,
    { size: 'md-tall' },
  );

/** The same for what has no package at hand: asks first whose it is, and what. With an `item`, corrects that one. */
export const openDestructionItem = (overlay: OverlayService, item?: MedicationDestructionItem) =>
  overlay.showModal<object>(
    () =>
      import('../inventory/destruction-item.form').then(
        ({ VrmMedicationDestructionItemFormPage }) => VrmMedicationDestructionItemFormPage,
      ),
    { item },
    { size: 'md-tall' },
  );

export interface CountInputs {
  inventoryItem: InventoryItemVM;
  /** "update" corrects any count in all its fields; the others are the steps of one count. */
  action: 'count' | 'witness' | 'resolve' | 'update';
  /** The one that goes on or is corrected. */
  count?: InventoryCountVM;
}

export const openCount = (overlay: OverlayService, inputs: CountInputs) =>
  overlay.showModal<object>(
    () => import('../counts/count.form').then(({ VrmInventoryItemCountModal }) => VrmInventoryItemCountModal),
    inputs,
    { size: 'md-tall' },
  );
