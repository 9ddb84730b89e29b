/*
 * Asks for the answers that complete a document: optionally its status, then the completion date
 * and what the expiration is based on. It saves nothing itself, but closes with a `Completion`
 * that `changesOf` turns into changes to the document. The choices of expiration are worked out
 * from the completion date, so they move with it. Dates are read in the facility's time.
 */
import { Component, computed, inject, input } from '@angular/core';
import { FormField } from '@angular/forms/signals';
import { LookupId, lookups, lookupValue } from '../../../core/lookups/lookups';
import { nowText } from '../../../core/time/clock';
import { FacilityTimeService } from '../../../core/time/facility-time.service';
import type { DocumentVM } from '../../../store/documents/document-views';
import { VrmRadioGroupControl } from '../../../ui/controls/radio-group';
import { custom, facilityDate, fields, hidden, note, select } from '../../../ui/forms/fields';
import { VrmFormTemplate } from '../../../ui/forms/form-field';
import { VrmFormModal } from '../../../ui/forms/form-modal';
import { recordForm } from '../../../ui/forms/record-form';
import { expiryOptions, ExpiryStrategy, isRenewed } from './expiry-options';

/**
 * The raw answers. `expiresAt` counts when the chosen strategy brings no date of its own, as with
 * "custom".
 */
export interface Completion {
  status: LookupId<'documentStatuses'>;
  statusChangedAt: string;
  expirationStrategy: ExpiryStrategy;
  expiresAt: string | null;
}
/**
 * Any other status hides the questions about dates, and `changesOf` then passes on the status
 * alone.
 */
const isComplete = ({ status }: Completion) => status === 'complete';

/** Asks when a document was completed, and until when it holds. Closes with the answers. */
@Component({
  selector: 'vrm-document-completion-form',
  imports: [FormField, VrmFormModal, VrmFormTemplate, VrmRadioGroupControl],
  template: `
    <vrm-form-modal [form]="form()" [initialValues]="initialValues()">
      <ng-template vrmFormTemplate="expirationStrategy" let-control let-record="record">
        <!-- the first choice is gone while the date above it is half typed, and has to come back with it -->
        <vrm-radio-group
          label="What would you like this document's expiration date to be based on?"
          [formField]="control"
          [list]="options(record)"
          [restrictToFiltered]="false"
        >
          <ng-template #label let-option>
            <b>{{ option.name }}</b>
            <small>{{ option.description }}</small>
          </ng-template>
        </vrm-radio-group>
      </ng-template>
    </vrm-form-modal>
  `,
  styles: `
    b,
    small {
      display: block;
    }
    b {
      font: var(--vrm-label);
    }
    small {
      color: var(--vrm-text-soft);
      font: var(--vrm-small);
    }
  `,
})
export default class VrmDocumentCompletionForm {
  readonly document = input.required<DocumentVM>();
  /** Asks for the status as well, which else is "Complete". */
  readonly includeStatuses = input(false);

  private readonly ft = inject(FacilityTimeService);
  /**
   * Read once, so the default completion date and the default strategy below rest on the same
   * moment.
   */
  private readonly now = this.ft.createDateTime().toUTC().toISO()!;

  /** A document that is complete starts with what it has, so that each answer can be corrected alone. */
  protected readonly initialValues = computed((): Partial<Completion> => {
    const { status: stored, statusChangedAt, expiresAt } = this.document();
    // Without the question about the status, "complete" is the only possible answer, whatever the
    // document has now.
    const status = this.includeStatuses() ? stored : 'complete';
    // Nothing to correct yet, so the defaults of the fields apply to the rest.
    if (stored !== 'complete' || !statusChangedAt) return { status };
    // `endOfDay` keeps an expiry as the last moment of a day, in UTC. For a facility seven hours
    // behind, 30 June is kept as 1 July, 06:59:59.999, so the comparison has to use the facility's
    // day and not the stored text.
    const day = expiresAt && this.ft.createDate(expiresAt).toISODate();
    // Finds the strategy that would lead to the stored expiry, as the strategy itself isn't among
    // the values read from the document. An expiry that fits no option, or a missing one, is shown
    // as "custom".
    const same = this.options({ statusChangedAt }).find(({ date }) => date?.toISODate() === day);
    return { status, statusChangedAt, expiresAt, expirationStrategy: same?.id ?? 'custom' };
  });
  /**
   * Computed, because the fields depend on required inputs, which can't be read while the class is
   * being created.
   */
  protected readonly form = computed(() => {
    const document = this.document();
    // A document without a template or schedule leaves both undefined, and the note about renewal
    // stays hidden.
    const { renewalInterval, anchor } = document.template?.schedule ?? {};
    const frequency = lookupValue('documentRenewalIntervals', renewalInterval, 'frequency')?.toLowerCase();
    const anchorName = lookupValue('documentScheduleAnchors', anchor);
    // A document that is never renewed isn't asked about its expiration, which matches
    // `changesOf`, where it keeps its date.
    const asksExpiry = (answers: Completion) => isComplete(answers) && isRenewed(document);
    // Uses `now` and not the typed date, since the first option is missing while that date is
    // incomplete. The `!` relies on a full date giving at least one option.
    const first = this.options({ statusChangedAt: this.now })[0]!.id;
    return recordForm<Completion>({
      title: 'Document Completion',
      subtitle: document.displayName,
      submit: 'Submit',
      fields: fields<Completion>(
        this.includeStatuses()
          ? {
              status: select('What is the status of this document?', lookups.documentStatuses, {
                required: true,
                detailed: true,
              }),
            }
          : { status: hidden('complete') },
        {
          statusChangedAt: facilityDate('Completion Date', {
            hint: 'When was this document signed or completed?',
            required: true,
            defaultValue: this.now,
            latest: nowText,
            visibleWhen: isComplete,
          }),
        },
        note(`This document is scheduled to be renewed ${frequency} from the ${anchorName}.`, {
          // Both names are part of the sentence, so one that is missing would be printed as
          // "undefined".
          visibleWhen: (answers) => asksExpiry(answers) && frequency && anchorName,
        }),
        {
          expirationStrategy: custom('Expiration', { defaultValue: first, required: true, visibleWhen: asksExpiry }),
          expiresAt: facilityDate('Expiration Date', {
            // A document can't expire before it was completed, so the limit moves with the
            // completion date.
            earliest: ({ statusChangedAt }) => statusChangedAt,
            visibleWhen: (answers) => asksExpiry(answers) && answers.expirationStrategy === 'custom',
          }),
        },
      ),
    });
  });

  /**
   * Needs only the completion date, so it serves the stored date, the current moment and the
   * answers being typed. The template calls it with the latter, which keeps the choices in step
   * with the date.
   */
  protected options({ statusChangedAt }: Pick<Completion, 'statusChangedAt'>) {
    return expiryOptions(this.document(), statusChangedAt, this.ft);
  }
}
