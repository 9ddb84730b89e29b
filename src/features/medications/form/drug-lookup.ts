import { Component, computed, inject, input, OnInit, signal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { MatAutocompleteModule } from '@angular/material/autocomplete';
import { debounceTime, Subject, switchMap, tap } from 'rxjs';
import { dosedIn } from '../../../core/doses/pieces';
import { runInBackground } from '../../../core/helpers/background';
import { logger } from '../../../core/logging/logger';
import { VrmIcon } from '../../../ui/components/icon';
import { VrmTextInput } from '../../../ui/controls/text-input';
import { Draft } from '../../../ui/forms/draft';
import { OverlayService } from '../../../ui/overlay/overlay.service';
import { Drug, DrugGroup, DrugsService, moveBestDrugMatchFirst } from './drugs.service';
import { dosesIn } from './medication.fields';
import { Prescription } from './prescription';

/** The codes that identify a drug. The lookup fills them in if it has them. */
const CODES = [
  { key: 'rxcui', label: 'RxCUI', get: 'getDrug' },
  { key: 'ndc11', label: 'NDC', get: 'getDrugWithNdc' },
] as const;
type Code = (typeof CODES)[number];

interface DrugOption {
  drug: DrugGroup;
  strength: DrugGroup['strengths'][number];
}

/** Finds a drug by name or code, and fills in the fields from the drug database. */
@Component({
  selector: 'vrm-drug-lookup',
  imports: [MatAutocompleteModule, VrmIcon, VrmTextInput],
  templateUrl: './drug-lookup.html',
  styleUrl: './drug-lookup.css',
})
export class VrmDrugLookup implements OnInit {
  readonly draft = input.required<Draft<Prescription>>();
  /** The drug comes from a pharmacy's proposal. */
  readonly proposed = input(false);

  private readonly service = inject(DrugsService);
  private readonly overlay = inject(OverlayService);

  protected readonly codes = CODES;
  protected readonly isLocked = signal(false);
  protected readonly isLoading = signal(false);
  protected readonly search = signal('');
  private readonly searches = new Subject<string>();
  private readonly found = toSignal(
    this.searches.pipe(
      debounceTime(300),
      tap((typed) => this.isLoading.set(typed.length > 2)),
      switchMap(async (typed) => ({ typed, groups: await this.find(typed) })),
      tap(() => this.isLoading.set(false)),
    ),
    { initialValue: { typed: '', groups: [] as DrugGroup[] | undefined } },
  );
  /** Until the next drugs are found, those of another name are gone: a hurried tap would choose one of them. */
  protected readonly groups = computed(() => {
    const { typed, groups = [] } = this.found();
    const search = this.search();
    const isNamed = ({ displayName }: DrugGroup) => displayName.toLowerCase().includes(search.toLowerCase());
    return typed === search ? groups : groups.filter(isNamed);
  });
  protected readonly hint = computed(() => {
    const { typed, groups } = this.found();
    if (typed.length < 3 || typed !== this.search() || groups?.length) return 'Enter 3 or more characters';
    return groups ? `No drugs match “${typed}”` : 'The drugs could not be searched. Please try again.';
  });
  private latest?: object;
  /** The RxNorm name for the code. It may be known before the record has it. */
  private readonly known = signal<string | null>(null);
  protected readonly rxNormName = computed(() => this.draft().record().rxNormName || this.known() || 'N/A');

  ngOnInit() {
    const { rxcui } = this.draft().record();
    this.isLocked.set(this.proposed());
    if (!rxcui) return;
    runInBackground('Getting RxNorm name', async () => {
      const drug = await this.service.getDrug(rxcui);
      // the user may have chosen another drug in the meantime
      if (!drug || this.draft().record().rxcui !== rxcui) return;
      this.known.set(drug.rxNormName ?? null);
      this.isLocked.set(true);
    });
  }

  protected readonly drugName = (option: DrugOption | string | null) =>
    typeof option === 'string' || !option ? (option ?? '') : `${option.drug.displayName} ${option.strength.strength}`;

  protected type(written: string) {
    const text = written.replaceAll('\n', '');
    this.search.set(text);
    this.searches.next(text);
  }

  protected clearDrugSearch() {
    this.type('');
    this.isLocked.set(false);
  }

  protected async setSelectedDrug(option: DrugOption) {
    logger.info('Selected drug', { option });
    this.search.set(this.drugName(option));
    const drug = await this.load(() => this.service.getDrug(option.strength.rxcui));
    if (drug) this.fill(drug);
    else if (drug === null) logger.warn('Selected drug was not found', { option });
  }

  protected isHeld({ key }: Code) {
    return this.isLocked() && !!this.draft().record()[key];
  }

  protected async searchBy({ key, label, get }: Code) {
    const code = this.draft().record()[key]?.trim();
    const drug = code ? await this.load(() => this.service[get](code)) : null;
    if (drug) this.fill(drug);
    else if (drug === null) await this.overlay.showAlert(`No drug was found with this ${label}.`, 'Drug not found');
  }

  /** The RxNorm name belongs to the code and is cleared with it. */
  protected clear({ key }: Code) {
    this.isLocked.set(false);
    this.known.set(null);
    this.draft().set({ [key]: null, ...(key === 'rxcui' && { rxNormName: null }) });
  }

  protected write({ key }: Code, text: string | null) {
    this.draft().set({ [key]: text || null });
  }

  /** `null` if there is no such drug. `undefined` if it could not be loaded, or the user has chosen another one since. */
  private async load(ask: () => Promise<Drug | null>) {
    const attempt = (this.latest = {});
    this.isLoading.set(true);
    try {
      const drug = (await ask()) ?? null;
      return attempt === this.latest ? drug : undefined;
    } catch (error) {
      logger.error('Error getting drug info', { error });
      if (attempt === this.latest)
        await this.overlay.showErrorMessage(error, { title: 'The drug could not be loaded' });
      return undefined;
    } finally {
      if (attempt === this.latest) this.isLoading.set(false);
    }
  }

  /** `undefined` if the search failed. */
  private async find(typed: string): Promise<DrugGroup[] | undefined> {
    if (typed.length < 3) return [];
    try {
      return moveBestDrugMatchFirst(await this.service.findGrouped(typed), typed);
    } catch (error) {
      logger.error('Error searching for drugs', { error });
      return undefined;
    }
  }

  /** Fields that the database lacks are cleared, because their values belonged to another drug. */
  private fill(drug: Drug) {
    const draft = this.draft();
    const isNameTyped = (draft.tree as any).displayName().dirty();
    const isOther = drug.rxcui !== draft.record().rxcui;
    // first, because it determines the valid strengths
    draft.set({ measurementId: drug.measurement ?? (null as never) });
    draft.set({
      rxcui: drug.rxcui ?? null,
      ndc11: drug.ndc11 ?? null,
      rxNormName: drug.rxNormName ?? null,
      genericName: drug.genericName ?? null,
      brandName: drug.brandName ?? null,
      strength: drug.strength ?? '',
      formId: drug.form?.id ?? null,
      routeId: drug.route?.id ?? null,
      ...(!isNameTyped && { displayName: null }),
    });
    // the amounts were those of another drug
    if (isOther) draft.set(dosesIn(dosedIn(drug.measurement, drug.form?.id) ?? null, draft.record()));
    this.known.set(null);
    this.isLocked.set(true);
  }
}
