import { Medication, MedicationDestructionItem } from '../../../data/entities/records';
import { InventoryItemVM } from '../../../store/medication-logs/inventory-views';
import { OverlayService } from '../../../ui/overlay/overlay.service';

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

/** The same for what has no package at hand: asks first whose it is and what. With an `item`, corrects that one. */
export const openDestructionItem = (overlay: OverlayService, item?: MedicationDestructionItem) =>
  overlay.showModal<object>(
    () =>
      import('../inventory/destruction-item.form').then(
        ({ VrmMedicationDestructionItemFormPage }) => VrmMedicationDestructionItemFormPage,
      ),
    { item },
    { size: 'md-tall' },
  );
