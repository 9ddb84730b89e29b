/*
 * Shows one modal form for three steps on a destruction record: destroying, witnessing and
 * correcting the method. The `step` input picks an entry of a table, which supplies the texts, the
 * action to dispatch and the changes to the record, while the form itself stays the same. The
 * template, the initial values and the check before saving work from one local copy of the record,
 * not from the store. Before saving, that copy is compared with the store's current record; if
 * they differ, the user is alerted and the copy is replaced, so that they decide again on what
 * they now see.
 */
import { Component, computed, inject, input, linkedSignal } from '@angular/core';
import { FormField } from '@angular/forms/signals';
import { Action, Store } from '@ngrx/store';
import { MedicationDestruction } from '../../../data/entities/records';
import { RequestParams } from '../../../data/requests/requests';
import { outdatedBy } from '../../../data/server/service';
import {
  DashboardMedicationDestructionPageActions,
  DestructionMethodsSelectors,
  MedicationDestructionFormActions,
  MedicationDestructionsSelectors,
} from '../../../store/medication-administration/destructions';
import { CurrentFacility } from '../../../store/session/current-facility';
import { VrmInfoCardItemComponent } from '../../../ui/cards/facts';
import { VrmRadioGroupControl } from '../../../ui/controls/radio-group';
import { textarea, fields, custom, slot } from '../../../ui/forms/fields';
import { VrmFormTemplate } from '../../../ui/forms/form-field';
import { VrmFormModal } from '../../../ui/forms/form-modal';
import { recordForm } from '../../../ui/forms/record-form';
import { OverlayService } from '../../../ui/overlay/overlay.service';
import { VrmDestructionItems } from './destruction-item';
import { VrmSignature } from './destruction-signature';

type Destruction = MedicationDestruction;
/** The method is stored as text, because the facility's list of methods may change later. */
interface Method {
  /**
   * The id of a listed method, CUSTOM for free text, or null while nothing is chosen.
   */
  choice: string | null;
  /**
   * Reaches the record when `choice` matches no listed method; otherwise the listed name wins.
   */
  custom: string;
}
interface Step {
  title: string;
  submit: string;
  saved: string;
  request?: RequestParams;
  /**
   * Two different actions serve the steps, but both have to accept this payload, because the form
   * builds it in one place.
   */
  event(update: { id: string; changes: Partial<Destruction>; params: RequestParams }): Action;
  /** The changes that the step makes to the record. The server adds the time. */
  changes(method: string, me: string): Partial<Destruction>;
  /** Who has taken it. */
  signedBy?: 'performedBy' | 'witnessedBy';
}

const { updateMedicationDestruction } = DashboardMedicationDestructionPageActions;
/**
 * Stands among the ids of the listed methods as one more choice. It must not equal a real id,
 * since saving tells free text from a listed method by finding no method with this id.
 */
const CUSTOM = 'custom';
/**
 * `satisfies` checks each entry against Step but keeps the literal keys, from which
 * DestructionStep is derived. A new entry therefore becomes a valid step without a second list to
 * maintain.
 */
const STEPS = {
  destroy: {
    title: 'Confirm Destruction',
    submit: 'Submit',
    saved: 'Destruction record waiting for witness!',
    event: updateMedicationDestruction,
    // Signing and moving on to the witness happen in one update, so a record can't reach
    // 'waiting-for-witness' through this step without a performer and a method.
    changes: (method, performedBy) => ({ status: 'waiting-for-witness', method, performedBy }),
    signedBy: 'performedBy',
  },
  witness: {
    title: 'Witness Medication Destruction',
    submit: 'Confirm Destruction',
    saved: 'Medication destruction witnessed: the medications are on record as destroyed.',
    request: { query: { $actions: [{ destroyMedicationDestructionItems: true }] } },
    event: updateMedicationDestruction,
    // The method is ignored: a witness confirms what the first person entered, and the update
    // leaves that field out.
    changes: (_, witnessedBy) => ({ status: 'destroyed', witnessedBy }),
    signedBy: 'witnessedBy',
  },
  edit: {
    title: 'Update Destruction Record',
    submit: 'Submit',
    saved: 'Medication Destruction updated successfully.',
    request: { loading: 'Updating Medication Destruction...' },
    event: MedicationDestructionFormActions.updateMedicationDestruction,
    // Status and signatures stay as they are. Without `signedBy`, this step gets no exception in
    // isUnchanged: the record must still have the status and method that were read.
    changes: (method) => ({ method }),
  },
} satisfies Record<string, Step>;
export type DestructionStep = keyof typeof STEPS;

/** One person destroys and enters the method, another one witnesses. Until then, the first can correct the method. */
@Component({
  selector: 'vrm-destruction-step-form',
  imports: [
    FormField,
    VrmDestructionItems,
    VrmFormModal,
    VrmInfoCardItemComponent,
    VrmFormTemplate,
    VrmRadioGroupControl,
    VrmSignature,
  ],
  template: `
    @let record = read();
    <vrm-form-modal [form]="form()" [initialValues]="initialValues()">
      <ng-template vrmFormTemplate="items">
        <vrm-destruction-items [of]="record" />
      </ng-template>
      <ng-template vrmFormTemplate="performed">
        <section class="card">
          <vrm-info-card-item label="Method of Destruction">{{ record.method }}</vrm-info-card-item>
          <vrm-info-card-item label="Performed By">
            <vrm-signature [at]="record.performedAt" [by]="record.performedBy" />
          </vrm-info-card-item>
        </section>
      </ng-template>
      <ng-template vrmFormTemplate="choice" let-control>
        <vrm-radio-group label="Method of Destruction" [formField]="control" [list]="choices()">
          <ng-template #label let-method>
            <b>{{ method.name }}</b>
            <span class="soft">{{ method.description }}</span>
          </ng-template>
        </vrm-radio-group>
      </ng-template>
    </vrm-form-modal>
  `,
})
export default class VrmDestructionStepForm {
  readonly medicationDestruction = input.required<Destruction>();
  readonly step = input.required<DestructionStep>();

  private readonly me = inject(CurrentFacility).me;
  private readonly overlay = inject(OverlayService);
  private readonly store = inject(Store);
  private readonly destructions = this.store.selectSignal(MedicationDestructionsSelectors.selectEntities);
  private readonly methods = this.store.selectSignal(DestructionMethodsSelectors.selectAll);

  /** The record as it was opened or, once its user was told of a change, as it is now. */
  protected readonly read = linkedSignal(() => this.medicationDestruction());

  /**
   * The list from the store is copied by toSorted, not sorted in place, because store state must
   * not be mutated. 'Custom' is added after sorting, so it stays last whatever the other names
   * are.
   */
  protected readonly choices = computed(() => [
    ...this.methods().toSorted((a, b) => a.name.localeCompare(b.name)),
    { id: CUSTOM, name: 'Custom', description: '' },
  ]);
  /**
   * Turns the stored text back into a choice. With a listed method named 'Incineration' of id
   * 'm1', the text 'Incineration' gives choice 'm1' and an empty custom field. 'Buried' isn't
   * listed and gives CUSTOM with 'Buried' as its text. A record without a method gives null, so
   * nothing is preselected. A method that was since renamed or removed from the list thus appears
   * as custom text and isn't lost.
   */
  protected readonly initialValues = computed((): Method => {
    const { method } = this.read();
    const listed = this.methods().find(({ name }) => name === method);
    return { choice: listed?.id ?? (method ? CUSTOM : null), custom: listed ? '' : (method ?? '') };
  });

  /**
   * Annotating the entry as Step makes the optional `request` and `signedBy` readable for each
   * step, which the narrower literal types wouldn't allow.
   */
  protected readonly form = computed(() => {
    const step: Step = STEPS[this.step()];
    const asksMethod = () => this.step() !== 'witness';
    return recordForm<Method>({
      title: step.title,
      submit: step.submit,
      saved: step.saved,
      request: step.request,
      fields: fields<Method>(
        {
          choice: custom('Method of Destruction', { required: true, visibleWhen: asksMethod }),
          custom: textarea('Custom Method', {
            required: true,
            maxLength: 255,
            // The text field needs both conditions: a witness isn't asked for a method, and the
            // others see it after picking 'Custom'.
            visibleWhen: ({ choice }) => asksMethod() && choice === CUSTOM,
          }),
        },
        slot('items'),
        slot('performed', { visibleWhen: () => !asksMethod() }),
      ),
      beforeSave: () => this.isUnchanged(),
      create: ({ choice, custom }, params) => {
        // Stores the name, not the id. Choice 'm1' becomes 'Incineration', while CUSTOM finds no
        // method and falls back to the typed text.
        const method = this.methods().find(({ id }) => id === choice)?.name ?? custom;
        const changes = step.changes(method, this.me());
        return step.event({ id: this.medicationDestruction().id, changes, params });
      },
    });
  });

  /**
   * Whoever signs does so for what they read: no colleague may have signed or corrected it since. The user's own signature may
   * have lost its response.
   */
  private async isUnchanged(): Promise<RequestParams | boolean> {
    // Taken before the alert is awaited, so the comparison and `seen` refer to the record that was
    // on screen when the user submitted.
    const read = this.read();
    const { signedBy, title }: Step = STEPS[this.step()];
    const now = this.destructions()[read.id];
    // A record that is gone from the store counts as changed, because its status is then
    // undefined.
    const isSame = now?.status === read.status && now.method === read.method;
    // The second condition covers a repeated submit. If this user's witnessing reached the record
    // but its response was lost, the status has moved from 'waiting-for-witness' to 'destroyed',
    // yet `witnessedBy` is this user, so no alert about a colleague's change appears.
    if (isSame || (signedBy && now?.[signedBy] === this.me()))
      return { seen: [read], onError: (error) => this.show(outdatedBy(error)[0]) };
    await this.overlay.showAlert('This record has changed in the meantime. Check it before you continue.', title);
    // Runs after the alert is closed, so the content doesn't change underneath the message. The
    // new copy also yields new initial values.
    this.show(now);
    return false;
  }

  /**
   * Without a newer record the current copy stays, since the template reads fields of the record
   * and needs one.
   */
  private show(now: { id: string } | undefined) {
    if (now) this.read.set(now as Destruction);
  }
}
