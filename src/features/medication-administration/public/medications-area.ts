/** The frame of the dashboard's medication pages, for the ones that other features add. */
export { VrmMedicationsArea } from '../dashboard/medications-area';
