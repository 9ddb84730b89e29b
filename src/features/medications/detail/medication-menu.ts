/*
 * Builds the entries of a medication's menu from its ordering flag, its script image and the right
 * to update, without performing any of them. The ids go back to the page, which acts on the one
 * chosen.
 */
import type { MenuOption } from '../../../ui/lists/menu-button';
import type { MedicationVM } from '../../../store/medications/medication-views';

export type MedicationChoice = 'addScript' | 'viewScript' | 'deleteScript' | 'order' | 'delete';

/** What else can be done with a medication. */
export function medicationMenu(
  { needsOrdering, scriptImageFileId }: Partial<MedicationVM>,
  mayUpdate: boolean,
): MenuOption<MedicationChoice>[] {
  // Hiding is used for what makes no sense and disabling for what isn't allowed: without an image
  // just adding is offered, with one viewing and deleting are. The last two entries name a
  // permission instead of using mayUpdate.
  return [
    {
      id: 'addScript',
      label: 'Add Script Image',
      icon: 'camera-outline',
      disabled: !mayUpdate,
      hide: !!scriptImageFileId,
    },
    { id: 'viewScript', label: 'View Script Image', icon: 'file-document-outline', hide: !scriptImageFileId },
    {
      id: 'deleteScript',
      label: 'Delete Script Image',
      icon: 'delete',
      danger: true,
      disabled: !mayUpdate,
      hide: !scriptImageFileId,
    },
    {
      id: 'order',
      label: needsOrdering ? 'Unflag for Ordering' : 'Flag for Ordering',
      description: needsOrdering
        ? 'Medication no longer needs to be ordered'
        : 'Medication is low and needs to be ordered',
      icon: needsOrdering ? 'cart-off' : 'cart',
      permission: 'medication.orders.flag',
    },
    {
      id: 'delete',
      label: 'Delete Medication',
      description: 'Permanently removed like it never existed',
      icon: 'delete',
      danger: true,
      permission: 'medication.medications.delete',
    },
  ];
}
