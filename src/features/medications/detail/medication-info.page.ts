/*
 * Shows the prescription the URL points to, with its facts, schedules, script image and menu, and
 * carries out what the user picks. The loader builds the request for the versions of one batch,
 * and the page then reads medication and prescription from the store, so the computed values
 * refresh when the store does. Larger changes open a popover, modal or form that is imported on
 * demand, while smaller ones go to the store as actions after any questions have been answered.
 * The script signal is shared by the upload and delete paths and blocks further script changes
 * while it is set.
 */
import { Component, computed, inject, input, signal } from '@angular/core';
import { Store } from '@ngrx/store';
import { shownName } from '../../../core/doses/texts';
import { FacilityTimeService } from '../../../core/time/facility-time.service';
import { formatDateTime } from '../../../core/time/formats';
import { loader } from '../../../data/loading/loader';
import { WithheldRecords } from '../../../data/loading/withheld';
import { MedicationDetailInfoPageActions } from '../../../store/medications/medications';
import {
  MedicationVM,
  selectMedicationFromUrl,
  selectMedicationVMOf,
} from '../../../store/medications/medication-views';
import { PrescriptionsSelectors, WITH_SCHEDULES } from '../../../store/medications/prescriptions';
import { CurrentFacility } from '../../../store/session/current-facility';
import { PermissionService } from '../../../store/session/permission.service';
import { keyBy } from '../../../store/shared/selector-helpers';
import { VrmInfoCardItemComponent } from '../../../ui/cards/facts';
import { html } from '../../../ui/components/html';
import { VrmIcon } from '../../../ui/components/icon';
import { ImageViewerService } from '../../../ui/components/image-viewer';
import { VrmLoadState } from '../../../ui/components/load-state';
import { VrmPlaceholder } from '../../../ui/components/placeholder';
import { VrmPermissionDirective } from '../../../ui/directives/permission';
import type { PictureResult } from '../../../ui/files/picture';
import { sender } from '../../../ui/forms/send';
import { VrmLoadingPlaceholderComponent } from '../../../ui/lists/loading-placeholder';
import { VrmMenuButtonComponent } from '../../../ui/lists/menu-button';
import { OverlayService } from '../../../ui/overlay/overlay.service';
import { VrmResidentFrame } from '../../../ui/people/resident-frame';
import { MedIconPipe } from '../../../ui/pipes/medication-pipes';
import { VrmCalloutComponent } from '../../../ui/states/callout';
import { VrmPillComponent } from '../../../ui/states/pill';
import { NewScript } from '../form/prescription';
import { VrmScriptImage } from '../form/script-image';
import { AlreadyPrescribed } from '../public/already-prescribed';
import { VrmDoseLines } from '../public/dose-lines';
import { standingOf } from '../public/medication-lists';
import { VrmMedicationTitle } from '../public/medication-title';
import { marName, medicationSegments } from '../public/segments';
import { MedicationFormInputs } from '../form/prescription';
import { openMedicationForm } from '../public/open-medication-form';
import { factsOf } from './medication-facts';
import { MedicationChoice, medicationMenu } from './medication-menu';
import { VrmSchedulesCard } from './schedules-card';
import type { UpdateReason } from './update-prompt';
import { VrmMedicationStatus } from '../public/medication-status';

const events = MedicationDetailInfoPageActions;

/** A prescription as it is today and what is planned, with all its actions. */
@Component({
  selector: 'vrm-medication-detail-info-page',
  imports: [
    MedIconPipe,
    VrmCalloutComponent,
    VrmDoseLines,
    VrmIcon,
    VrmInfoCardItemComponent,
    VrmLoadingPlaceholderComponent,
    VrmLoadState,
    VrmMedicationStatus,
    VrmMedicationTitle,
    VrmMenuButtonComponent,
    VrmPermissionDirective,
    VrmPillComponent,
    VrmPlaceholder,
    VrmResidentFrame,
    VrmSchedulesCard,
    VrmScriptImage,
  ],
  host: { class: 'ion-page' },
  templateUrl: './medication-info.page.html',
  styleUrl: './medication-info.page.css',
})
export default class VrmMedicationDetailInfoPage {
  readonly defaultHref = input.required<string>();

  private readonly facility = inject(CurrentFacility);
  private readonly ft = inject(FacilityTimeService);
  private readonly images = inject(ImageViewerService);
  private readonly others = inject(AlreadyPrescribed);
  private readonly overlay = inject(OverlayService);
  private readonly permissions = inject(PermissionService);
  private readonly store = inject(Store);
  private readonly send = sender();
  private readonly withheld = inject(WithheldRecords);

  protected readonly mayUpdate = () => this.permissions.hasPermission('medication.medications.update');
  /**
   * Null when nothing is being saved. While a new picture is uploaded it holds that picture, and
   * during a deletion it holds an object whose imageUrl is null. That object is still truthy, so
   * mayChangeScript is false in both cases.
   */
  protected readonly script = signal<NewScript | null>(null);
  /** The script can't be changed again while the previous change is being saved. */
  protected readonly mayChangeScript = computed(() => this.mayUpdate() && !this.script());
  protected readonly segments = medicationSegments;
  protected readonly shownName = shownName;
  protected readonly medication = this.store.selectSignal(selectMedicationFromUrl);
  /**
   * The selector yields a function, hence the double call in update: first the signal is read,
   * then the version is passed to get its view model.
   */
  private readonly vmOf = this.store.selectSignal(selectMedicationVMOf);
  private readonly prescription = this.store.selectSignal(PrescriptionsSelectors.selectFromUrl);
  /**
   * Falls back to an empty list so that update can filter it before the prescription has arrived.
   */
  private readonly planned = computed(() => this.prescription()?.planned ?? []);
  /** "Begins Jan 8" */
  protected readonly standing = computed(() => {
    const prescription = this.prescription();
    return prescription && standingOf(prescription, this.ft);
  });
  /**
   * The batch id comes from the route and stays the same across versions, so one request covers
   * the current version and the planned ones. Sorting by version in descending order matters when
   * the result is cut off, because the newest versions then survive.
   */
  protected readonly loader = loader('medication', ({ params: { medicationBatchId: batchId } }) => {
    // WITH_SCHEDULES is spread first, so a key written below it replaces one of the same name
    // instead of being overwritten.
    const $eager = {
      ...WITH_SCHEDULES,
      pharmacy: true,
      prescriber: true,
      batchInventoryItems: { $modify: ['notEmptyOrCurrent'], pharmacy: true, prescriber: true, facilityUser: true },
      resident: { residentMedicalProfessionals: true, medicalProfessionals: true },
    };
    // of more than a hundred versions, the newest
    const query = { batchId, $sort: { version: -1 as const }, $eager };
    return events.fetchMedicationDetailPageInfo({ params: { query } });
  });
  /**
   * Empty until the medication is in the store. Staff are looked up by id in the facility's list,
   * and an id that isn't found gives undefined, which factsOf handles by leaving the name out.
   */
  protected readonly sections = computed(() => {
    const medication = this.medication();
    const staffName = (id: string | null) => this.facility.staff().find((person) => person.id === id)?.name;
    return medication ? factsOf(medication, { ft: this.ft, staffName, withheld: this.withheld }) : [];
  });
  /**
   * Before the medication has loaded, an empty object stands in for it, so the menu is built as
   * for one without a script image and without an ordering flag.
   */
  protected readonly options = computed(() => medicationMenu(this.medication() ?? {}, this.mayUpdate()));

  protected async update(medication: MedicationVM, event: Event) {
    const load = () => import('./update-prompt');
    // The version on screen is left out, because the prompt gets it as the starting point and
    // should offer just the other planned ones.
    const planned = this.planned().filter(({ version }) => version.id !== medication.id);
    const answer = await this.overlay.showPopover<UpdateReason>(load, { planned }, { event, cssClass: 'form-popover' });
    // Closing the popover without an answer opens nothing. If the user picked a planned version,
    // the form starts from that version's view model, otherwise from the medication that was
    // tapped.
    if (answer) await this.openForm(answer.version ? this.vmOf()(answer.version) : medication, answer.action);
  }

  /** A discontinued medication needs a new prescription. One that was on hold, or is only going to end, continues unchanged. */
  protected resume(medication: MedicationVM) {
    const { statusId, heldAt, discontinuedAt } = medication;
    if (statusId === 'dc') return this.openForm(medication, 'resume');
    // A hold counts if it is in force or if heldAt is set, which includes one that is still to
    // come.
    const hasHold = statusId === 'hold' || !!heldAt;
    // An active prescription without a hold but with an end on 30 June goes to removeEnd. With a
    // hold as well, or with neither, it goes to the status form instead, so a hold takes
    // precedence over a planned end.
    return hasHold || !discontinuedAt ? this.change(medication, 'active') : this.removeEnd(medication, discontinuedAt);
  }

  /**
   * The ids are split off so that the remaining fields can be passed on as the drug. Two questions
   * come in turn, first about removing the end and then through mayPrescribe about what may follow
   * from that moment; a no to either leaves the prescription untouched.
   */
  private async removeEnd({ id, residentId, batchId, ...drug }: MedicationVM, discontinuedAt: string) {
    const end = formatDateTime(this.ft.createDateTime(discontinuedAt), 'DAY_LONG_DATE_TIME');
    const message = `This medication is planned to end on ${end}. Should it go on without an end?`;
    if (!(await this.overlay.confirm(message, 'Remove the Planned End?'))) return;
    // another prescription may have been meant to follow it
    if (!(await this.others.mayPrescribe(residentId, drug, { batchId, from: discontinuedAt }))) return;
    // The reason is cleared together with the end it explained; otherwise it would go on being
    // shown as 'Status Reason' for a prescription that simply continues.
    const medication = { statusId: 'active', discontinuedAt: null, changeReason: null } as const;
    // Sends along the end the user was asked about, so the request states which value it means to
    // replace.
    const query = { $actions: [{ updateMedication: true }], $was: { discontinuedAt } };
    this.store.dispatch(
      events.activateMedication({ id, medication, params: { loading: 'Resuming medication...', query } }),
    );
  }

  /**
   * Nothing is changed here: the modal receives the target status, and the form is imported when
   * it is first needed.
   */
  protected async change(medication: MedicationVM, status: 'active' | 'hold' | 'dc') {
    const load = () => import('./status.form');
    await this.overlay.showModal(load, { medication, status }, { size: 'sm-tall' });
  }

  protected async choose(medication: MedicationVM, option: MedicationChoice) {
    if (option === 'delete') return this.delete(medication);
    if (option === 'addScript') return this.addScript(medication);
    // The assertion relies on medicationMenu, which hides this entry while there is no file id.
    if (option === 'viewScript') return this.images.openPictureOrPdf(medication.scriptImageFileId!, 'Script');
    // An imageUrl of null is how changeScript is told to delete, and it asks for confirmation
    // itself.
    if (option === 'deleteScript') return this.changeScript(medication, { imageUrl: null });
    // The ids above have all returned, so 'order' is what remains. It works as a toggle: a flagged
    // medication is unflagged and the other way round.
    const flag = medication.needsOrdering ? events.unflagMedicationForOrdering : events.flagMedicationForOrdering;
    this.store.dispatch(flag({ id: medication.id }));
  }

  /** Shows the chosen picture until the server has saved it. */
  protected async changeScript({ id, scriptImageFileId: fileId }: MedicationVM, script: NewScript | null) {
    // Set before anything is sent, so the chosen picture appears at once and further changes are
    // blocked meanwhile.
    this.script.set(script);
    const imageUrl = script?.imageUrl;
    const message = 'The image of the script will be permanently deleted.';
    // A picture leads to an upload without a question. Without one, an existing file is deleted
    // after confirmation, and if there is no file either, nothing is sent.
    if (imageUrl)
      await this.send((params) => events.uploadScriptImage({ id, imageUrl, params }), {
        loading: 'Uploading script image...',
      });
    else if (fileId && (await this.overlay.confirm(message, { title: 'Delete script image?', danger: true })))
      await this.send((params) => events.deleteScriptImage({ id, fileId, params }), {
        loading: 'Deleting script image...',
      });
    // Also reached when the user declines the deletion, which brings the stored image back into
    // view and allows changes again.
    this.script.set(null);
  }

  private async addScript(medication: MedicationVM) {
    const load = () => import('../../../ui/files/picture-menu');
    const picture = await this.overlay.showPopover<PictureResult>(load);
    // A dismissed menu returns no picture and must stop here, since passing on an empty imageUrl
    // would be taken as a wish to delete.
    if (picture?.imageUrl) await this.changeScript(medication, { imageUrl: picture.imageUrl });
  }

  private openForm(medication: MedicationVM, action: MedicationFormInputs['action']) {
    // The form expects the schedules as a record by id and not as a list, so two schedules with
    // ids a and b become an object with the keys a and b.
    const existingSchedules = keyBy(medication.schedules, ({ id }) => id) as MedicationFormInputs['existingSchedules'];
    const { residentId } = medication;
    return openMedicationForm(this.overlay, { residentId, medication, action, existingSchedules });
  }

  /** `medication` is the one that was shown when the user tapped, even if the page shows another one by now. */
  private async delete({ residentId, batchId }: MedicationVM) {
    // The name of the administration record depends on the facility's state, so the warning uses
    // the word the staff know.
    const mar = marName(this.facility.record()?.state);
    const message =
      html`<p>
        This will permanently delete the medication and all of its related records like tasks, ${mar}s, inventory items,
        orders, omission records, etc. This action <b>CANNOT</b> be undone.
      </p>` +
      '<p>If this is not what you want, or mean to discontinue this medication instead, tap the <b>No</b> button.</p>';
    const title = 'Delete medication permanently?';
    // A keyword has to be confirmed instead of a simple yes, because the deletion also takes the
    // related records and can't be undone.
    if (!(await this.overlay.confirmKeyword(message, 'DELETE MEDICATION', { title }))) return;
    // Names the batch and not a single version, the same id the loader uses to fetch all versions
    // of the prescription.
    this.store.dispatch(
      events.deleteMedication({ residentId, batchId, params: { loading: 'Deleting medication...' } }),
    );
  }
}
