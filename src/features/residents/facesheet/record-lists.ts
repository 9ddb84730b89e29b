/*
 * Gives the lists of the facesheet their inputs, their services and the shared ways to open and
 * delete a record. A subclass passes the type of the record, which selects the form or the
 * deletion.
 */
import { Directive, inject, input } from '@angular/core';
import { Store } from '@ngrx/store';
import { WithheldRecords } from '../../../data/loading/withheld';
import { ResidentFacesheetPageActions } from '../../../store/residents/resident-records';
import { ResidentVM } from '../../../store/residents/residents';
import { OverlayService } from '../../../ui/overlay/overlay.service';
import type { ResidentRecordType } from './record.form';

const actions = ResidentFacesheetPageActions;
/**
 * `as const` keeps each entry a pair of action and message, which `delete` takes apart. Diets can
 * be deleted here but not opened with `open`, and for contacts it is the reverse.
 */
const deletions = {
  allergy: [actions.deleteResidentAllergy, 'Allergy deleted successfully!'],
  diagnosis: [actions.deleteResidentDiagnosis, 'Diagnosis deleted successfully!'],
  diet: [actions.deleteResidentDiet, 'Diet deleted successfully!'],
  insurance: [actions.deleteResidentInsurance, 'Insurance deleted successfully!'],
  medicalHistory: [actions.deleteResidentMedicalHistory, 'Medical history deleted successfully!'],
} as const;

/** The base of the facesheet's lists: records are edited in forms and deleted at once. */
@Directive()
export abstract class RecordLists {
  readonly resident = input.required<ResidentVM>();
  /** As for `vrm-list`. */
  readonly loading = input<boolean | 'failed'>(false);

  protected readonly overlay = inject(OverlayService);
  protected readonly store = inject(Store);
  protected readonly withheld = inject(WithheldRecords);

  /** Without a record, a new one is created. */
  protected open(type: ResidentRecordType, record?: { id: string }) {
    // The forms are loaded on first use. Their module is otherwise imported only as a type, which
    // keeps it out of the initial code.
    return this.overlay.showModal(() => import('./record.form'), { type, residentId: this.resident().id, record });
  }

  protected delete(type: keyof typeof deletions, { id }: { id: string }) {
    const [event, toast] = deletions[type];
    this.store.dispatch(event({ id, params: { toast } }));
  }
}
