/*
 * Shows the record of a resident and turns it into a PDF to share. A loader fetches the resident
 * with all related records into the store, selectors read them back as signals, and computed rows
 * feed both the page and the print. The user's choice of sections and their order are two separate
 * signals, which meet in sections. Printing runs in a worker under an abort signal that fires when
 * the page is destroyed.
 */
import { Component, computed, DestroyRef, inject, signal } from '@angular/core';
import { Store } from '@ngrx/store';
import { sortByLevel } from '../../../core/helpers/sorting';
import { lookupValue } from '../../../core/lookups/lookups';
import { FacilityTimeService } from '../../../core/time/facility-time.service';
import { FileService } from '../../../data/files/file.service';
import { loader } from '../../../data/loading/loader';
import {
  MedicalHistoriesSelectors,
  MedicalProfessionalsSelectors,
} from '../../../store/contacts/medical-professionals';
import {
  AllergiesSelectors,
  DiagnosesSelectors,
  ResidentContactsSelectors,
  ResidentInsurancesSelectors,
} from '../../../store/residents/resident-records';
import { PdfGenerationDemoPageActions, ResidentsSelectors } from '../../../store/residents/residents';
import { fullName } from '../../../core/helpers/person-names';
import { selectAllByParam } from '../../../store/shared/route-selectors';
import { VrmLoadState } from '../../../ui/components/load-state';
import { VrmCheckInput } from '../../../ui/controls/check-input';
import { moved, VrmMoveButtons } from '../../../ui/lists/move-buttons';
import { OverlayService } from '../../../ui/overlay/overlay.service';
import { UtcDatePipe } from '../../../ui/pipes/date-pipes';
import { printInWorker, table } from '../../reports/public/print-sheets';
import { VrmDemoFrame } from './demo-frame';

/**
 * One line of a printed table, as label and value. The value may be missing, as a biography can
 * be.
 */
type Row = readonly [field: string, value: string | null | undefined];

/**
 * The initial order of the sections. "as const" keeps the keys as literals, so that SectionKey
 * follows from this list and a new entry makes the compiler ask for its option and its rows.
 */
const SECTIONS = [
  { key: 'allergies', label: 'Allergies' },
  { key: 'diagnoses', label: 'Diagnoses' },
  { key: 'insurances', label: 'Insurances' },
  { key: 'medicalHistories', label: 'Medical Histories' },
  { key: 'contacts', label: 'Contacts' },
  { key: 'residentMedicalProfessionals', label: 'Medical Professionals' },
] as const;
type SectionKey = (typeof SECTIONS)[number]['key'];

/**
 * Related records to fetch with the resident in a single request; the sections below read them
 * from the store.
 */
const query = {
  $eager: {
    room: true,
    allergies: true,
    diagnoses: true,
    insurances: true,
    medicalHistories: true,
    contacts: { phones: true },
    residentMedicalProfessionals: { medicalProfessional: { phones: true } },
  },
};

/** Prints what the page shows about a resident: the chosen sections, in the chosen order. */
@Component({
  selector: 'vrm-pdf-generation-demo-page',
  imports: [VrmCheckInput, VrmDemoFrame, VrmLoadState, VrmMoveButtons],
  host: { class: 'ion-page' },
  templateUrl: './pdf-demo.page.html',
  styles: `
    .options {
      display: grid;
      grid-template-columns: repeat(auto-fit, minmax(200px, 1fr));
      padding: 0 var(--vrm-4) var(--vrm-3);
    }
    ol {
      margin: 0;
      padding: 0;
      list-style: none;
    }
  `,
})
export default class VrmPdfGenerationDemoPage {
  private readonly files = inject(FileService);
  private readonly ft = inject(FacilityTimeService);
  private readonly overlay = inject(OverlayService);
  /**
   * Aborted when the page is destroyed, so that a print still under way is cancelled and its
   * failure is not reported.
   */
  private readonly left = new AbortController();
  /**
   * Taken off the store, the method would lose its "this", hence bind. It must stand above the
   * fields that call it, because class fields are initialized in order.
   */
  private readonly read = inject(Store).selectSignal.bind(inject(Store));

  private readonly resident = this.read(ResidentsSelectors.selectResident);
  private readonly allergies = this.read(AllergiesSelectors.selectResidentAllergies);
  private readonly diagnoses = this.read(selectAllByParam(DiagnosesSelectors.selectAll, 'residentId'));
  private readonly insurances = this.read(selectAllByParam(ResidentInsurancesSelectors.selectAll, 'residentId'));
  private readonly histories = this.read(selectAllByParam(MedicalHistoriesSelectors.selectAll, 'residentId'));
  private readonly contacts = this.read(ResidentContactsSelectors.selectCurrentResidentContacts);
  private readonly professionals = this.read(MedicalProfessionalsSelectors.selectResidentMedicalProfessionals);

  protected readonly SECTIONS = SECTIONS;
  /**
   * A section is left out by false here and not by removal from the order, so ticking it again
   * brings it back in its old place.
   */
  protected readonly facesheetOptions = signal<Readonly<Record<SectionKey, boolean>>>({
    allergies: true,
    diagnoses: true,
    insurances: true,
    medicalHistories: true,
    contacts: true,
    residentMedicalProfessionals: true,
  });
  /** All sections, also those that are left out: they keep their place. */
  private readonly order = signal<readonly (typeof SECTIONS)[number][]>(SECTIONS);
  protected readonly isPrinting = signal(false);

  protected readonly name = computed(() => fullName(this.resident()));
  /**
   * Empty until the resident has loaded. Missing SSN, religion and language become '-', while a
   * missing biography is passed on as it is.
   */
  protected readonly basics = computed((): Row[] => {
    const resident = this.resident();
    if (!resident) return [];
    return [
      ['Birth Date', new UtcDatePipe().transform(resident.birthDate, 'DATE_MED')],
      ['Gender', lookupValue('genders', resident.genderId)],
      ['SSN', resident.ssn || '-'],
      ['Religion', resident.religion || '-'],
      ['Primary Language', resident.primaryLanguage || '-'],
      ['Biography', resident.biography],
    ];
  });
  /**
   * Functions instead of arrays: each reads its signals when sections calls it, so sections
   * depends on the records of the sections shown and is computed again when they change.
   */
  private readonly rows: Record<SectionKey, () => Row[]> = {
    allergies: () => sortByLevel(this.allergies()).map((one) => [one.name, lookupValue('allergyLevels', one.levelId)]),
    diagnoses: () =>
      sortByLevel(this.diagnoses()).map((one) => [one.name, lookupValue('diagnosisLevels', one.levelId)]),
    insurances: () => this.insurances().map((one) => [one.name, one.groupNumber]),
    medicalHistories: () =>
      this.histories().map((one) => [one.symptom, lookupValue('medicalHistoryCategories', one.categoryId)]),
    contacts: () =>
      this.contacts().map((one) => [fullName(one), lookupValue('residentContactRelationships', one.relationshipId)]),
    // Primary professionals come first: for a = false and b = true the difference is 1 - 0 = 1,
    // which puts b ahead. Equal flags give 0, and then the name decides. toSorted() copies, as the
    // array from the store must not be changed in place.
    residentMedicalProfessionals: () =>
      this.professionals()
        .toSorted((a, b) => Number(b.isPrimary) - Number(a.isPrimary) || fullName(a).localeCompare(fullName(b)))
        .map((one) => [fullName(one), lookupValue('medicalProfessionalTypes', one.typeId)]),
  };
  /**
   * The one list behind page and print, so both agree on choice, order and rows. Its indexes count
   * only the shown sections, unlike those of order.
   */
  protected readonly sections = computed(() =>
    this.order()
      .filter(({ key }) => this.facesheetOptions()[key])
      .map((section) => ({ ...section, rows: this.rows[section.key]() })),
  );

  /**
   * Takes the resident's id from the params it is handed; the "!" relies on there being one.
   */
  protected readonly loader = loader('resident', ({ params: { residentId } }) =>
    PdfGenerationDemoPageActions.fetchResident({ id: residentId!, params: { query } }),
  );

  constructor() {
    inject(DestroyRef).onDestroy(() => this.left.abort());
  }

  /**
   * The checkbox may report null, which counts as left out. A new object is set because a signal
   * compares by identity and would not notice a changed property.
   */
  protected include(key: SectionKey, isIncluded: boolean | null) {
    this.facesheetOptions.update((options) => ({ ...options, [key]: !!isIncluded }));
  }

  /** Moves a section past the next one that is shown. */
  protected reorderTemplates({ from, to }: { from: number; to: number }) {
    // Translates an index among the shown sections into one in the full order. With Diagnoses left
    // out, moving Allergies from 0 to 1 aims at Insurances, so moved() gets 0 and 2. The index
    // must belong to a shown section, or reading its key throws.
    const placeOf = (index: number) => this.order().findIndex(({ key }) => key === this.sections()[index]!.key);
    this.order.set(moved(this.order(), placeOf(from), placeOf(to)));
  }

  protected async convertToPDF() {
    // A second click during a print does nothing. The flag is set before the first await, so no
    // other call can slip in between.
    if (this.isPrinting()) return;
    this.isPrinting.set(true);
    // Each column pairs a heading with the function that picks its cell from a row.
    const columns = [
      ['Field', ([field]: Row) => field],
      ['Value', ([, value]: Row) => value],
    ] as const;
    const basics = table(this.name(), columns, this.basics());
    // a biography longer than a page goes on on the next one
    basics.table.dontBreakRows = false;
    // The basics lead, followed by a table for each shown section, even for one without rows.
    const content = [basics, ...this.sections().map(({ label, rows }) => table(label, columns, rows))];
    const time = this.ft.createDate().toFormat('DD');
    try {
      const sheets = [{ owner: this.name(), content }];
      const pdf = await printInWorker({ sheets, attachments: [], time }, this.left.signal);
      await this.files.share({ id: 'new-file', path: 'new-file.pdf', contentType: 'application/pdf' }, pdf);
    } catch (error) {
      // After the page is left, the abort itself makes the print fail, and nobody is there to read
      // a message. Failures of sharing end up here too.
      if (!this.left.signal.aborted)
        await this.overlay.showErrorMessage(error, { title: 'The PDF could not be created' });
    } finally {
      // Runs after success, error and abort alike; otherwise the guard at the top would block
      // further prints.
      this.isPrinting.set(false);
    }
  }
}
