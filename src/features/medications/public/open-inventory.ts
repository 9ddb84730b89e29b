import { Medication, MedicationDestructionItem, MedicationInventoryItem } from '../../../data/entities/records';
import { InventoryItemVM } from '../../../store/medications/inventory-views';
import { OverlayService } from '../../../ui/overlay/overlay.service';
import type { InventoryItemFormInputs } from '../inventory/inventory-item.fields';
import type { CountInputs } from './count-steps';

/** Adds or edits a package of a medication. Resolves to the saved item. */
export const openInventoryItemForm = (overlay: OverlayService, inputs: InventoryItemFormInputs) =>
  overlay.showModal<MedicationInventoryItem>(() => import('../inventory/inventory-item.form'), inputs, {
    size: 'md-tall',
  });

export interface DestructionInputs {
  medication: Medication;
  /** The packages to take amounts from, in this order. */
  inventoryItems: readonly InventoryItemVM[];
}

/** Sets amounts aside for destruction. Resolves to a result only if they were saved. */
export const openDestruction = (overlay: OverlayService, inputs: DestructionInputs) =>
  overlay.showModal<object>(() => import('../inventory/destruction.form'), inputs, { size: 'md-tall' });

/** The same without a package: it asks for resident and medication first. With an `item`, that one is edited. */
export const openDestructionItem = (overlay: OverlayService, item?: MedicationDestructionItem) =>
  overlay.showModal<object>(() => import('../inventory/destruction-item.form'), { item }, { size: 'md-tall' });

export const openCount = (overlay: OverlayService, inputs: CountInputs) =>
  overlay.showModal<object>(() => import('../counts/count.form'), inputs, { size: 'md-tall' });
