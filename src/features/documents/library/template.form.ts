/*
 * Shows one form for creating and for editing a document template. The record keeps its schedule
 * as a nested object, but the form works on flat fields: the schedule is spread out when the
 * record is read, and put together again by the function at the end when it is saved. The chosen
 * scope decides which requirements and anchors are offered, and a change of scope resets what no
 * longer fits. Before saving, the user may have to confirm that documents will be removed, and
 * only then is a chosen file uploaded.
 */
import { Component, computed, inject, input } from '@angular/core';
import { without } from '../../../core/helpers/without';
import { LookupId, lookups, lookupValue } from '../../../core/lookups/lookups';
import type { DocumentSchedule, DocumentTemplate } from '../../../data/entities/records';
import { DocumentTemplateFormPageActions } from '../../../store/documents/document-templates';
import type { DocumentScope } from '../../../store/documents/document-views';
import { uploadAttachedFileActions } from '../../../store/shared/attached-file';
import { html } from '../../../ui/components/html';
import { VrmFileDropboxComponent } from '../../../ui/files/file-dropbox';
import { emptied } from '../../../ui/forms/emptied';
import { fields, hidden, note, section, select, slot, text, textarea } from '../../../ui/forms/fields';
import { followStore } from '../../../ui/forms/follow-store';
import { VrmFormTemplate } from '../../../ui/forms/form-field';
import { VrmFormModal } from '../../../ui/forms/form-modal';
import { recordForm, Save } from '../../../ui/forms/record-form';
import { OverlayService } from '../../../ui/overlay/overlay.service';

/**
 * The values of the form: fields of the record and those of its schedule side by side on one
 * level.
 */
type Template = Pick<
  DocumentTemplate,
  'name' | 'code' | 'description' | 'level' | 'type' | 'scope' | 'requirement' | 'residentStage'
> &
  DocumentSchedule;

const has = (scopes: readonly string[], scope: string) => scopes.includes(scope);
const requirementsFor = (scope: string) => lookups.documentRequirements.filter(({ scopes }) => has(scopes, scope));
const anchorsFor = (scope: string) => lookups.documentScheduleAnchors.filter(({ scopes }) => has(scopes, scope));
/** There is no field for these days, so nothing would ever become due. Templates that have them already keep them. */
const DAYS_UNKNOWN: readonly string[] = ['customDate', 'numDays'];
/**
 * Judges each option by its id. With 'numDays' stored it stays in the list, while 'customDate' is
 * still left out; with nothing stored both are gone.
 */
const offered = <T extends { id: string }>(options: readonly T[], stored?: string | null) =>
  options.filter(({ id }) => id === stored || !DAYS_UNKNOWN.includes(id));
/**
 * Null matches no option, so it gives the fallback too. For example, 'residentPrn' is not offered
 * to employees and becomes 'always', whereas 'always' itself is kept.
 */
const keepIfOffered = <Id extends string>(id: Id | null, offered: readonly { id: Id }[], otherwise: Id | null) =>
  offered.some((option) => option.id === id) ? id : otherwise;

/** What another group of people doesn't offer goes back to its default. */
const suited = ({ scope, requirement, anchor }: Template): Partial<Template> => ({
  residentStage: scope === 'res' ? 'residentResident' : null,
  requirement: keepIfOffered<LookupId<'documentRequirements'>>(requirement, requirementsFor(scope), 'always'),
  anchor: keepIfOffered<LookupId<'documentScheduleAnchors'>>(anchor, anchorsFor(scope), null),
});

/** What a kind of document is, who needs one, and how often it is renewed. */
@Component({
  selector: 'vrm-document-template-form-page',
  imports: [VrmFileDropboxComponent, VrmFormModal, VrmFormTemplate],
  template: `
    <vrm-form-modal [form]="form()" [initialValues]="initialValues()" [record]="record()">
      <ng-template vrmFormTemplate="file">
        <vrm-file-dropbox accept="pdf" hideDropboxOnDrop (fileChange)="file = $event.files[0]" />
      </ng-template>
    </vrm-form-modal>
  `,
})
export default class VrmDocumentTemplateForm {
  /**
   * Left out for a new template. The scope below counts only then, as the initial value of a field
   * that can still be changed.
   */
  readonly template = input<DocumentTemplate>();
  readonly scope = input<DocumentScope>('res');

  private readonly overlay = inject(OverlayService);
  /**
   * A plain field and not a signal, as nothing shown depends on it: it is read once, when the form
   * is saved.
   */
  protected file?: File;

  /** Of a new template only: who empties the stage of another one finds it empty. */
  protected readonly initialValues = computed((): Partial<Template> => ({
    scope: this.scope(),
    residentStage: this.scope() === 'res' ? 'residentResident' : null,
  }));
  private readonly current = followStore(this.template);
  /**
   * Undefined for a new template. A stored template without a schedule gets the same values that
   * the three fields have as defaults, so opening it does not look like a change.
   */
  protected readonly record = computed(() => {
    const template = this.current();
    return (
      template &&
      ({
        ...template,
        ...(template.schedule ?? { renewalInterval: 'never', deadlineInterval: 'noDeadline', anchor: null }),
      } as Template & { id: string })
    );
  });
  protected readonly form = computed(() => {
    // Taken from the template as it was passed in, so a new template has no recommendation.
    const recommended = this.template()?.recommendedRequirement;
    // A function of the current values, not a fixed list, so that the options follow the chosen
    // scope while the form is open.
    const requirements = ({ scope }: Template) =>
      requirementsFor(scope).map((option) => ({
        ...option,
        aside: option.id === recommended ? '(Recommended)' : undefined,
      }));
    return recordForm<Template>({
      title: ['New Document Template', 'Edit Document Template'],
      submit: ['Create', 'Update'],
      permissionArea: 'document.documents',
      saving: ['Creating document template...', 'Updating document template...'],
      fields: fields<Template>(
        {
          level: hidden('fac'),
          name: text('Name', { required: true, maxLength: 255, half: true }),
          code: text('Class Code', {
            maxLength: 255,
            half: true,
            defaultValue: null,
            placeholder: 'e.g. LIC 601',
            hint: 'An ID that identifies a class of documents',
          }),
          description: textarea('Description', { maxLength: 1000, lines: 1, defaultValue: null }),
          type: select('Document Type', lookups.documentTypes, { required: true, defaultValue: 'lic', half: true }),
          scope: select(
            'Intended For',
            lookups.documentScopes.filter(({ id }) => id !== 'org'),
            {
              required: true,
              half: true,
              // Receives the values before and after the change. The defaults for the new scope
              // are computed from the new values, and emptied is given both scopes, so that a
              // switch there and back is told apart from a real change. A resident template with
              // 'residentPrn' and a birth date anchor that goes to Employee and back to Resident
              // ends up with both again.
              onChange: (now, before) => emptied(before, [before.scope, now.scope], suited(now)),
            },
          ),
          residentStage: select('Resident Stage', lookups.residentStages, {
            // The stage means something for residents only. For other scopes the field is hidden,
            // and its value is set to null when the scope changes.
            visibleWhen: ({ scope }) => scope === 'res',
            detailed: true,
          }),
        },
        section('Requirement'),
        note(
          'Decides for whom a document is created automatically: for everyone, for nobody, or only while something is true ' +
            'about a person, such as having PRN medications.',
        ),
        {
          requirement: select('Auto-create For', requirements, {
            required: true,
            defaultValue: 'always',
            detailed: true,
          }),
        },
        section('Renewals and Deadlines'),
        note(
          '"How Often" a document is renewed counts from the date it is "Based On", such as the anniversary of a ' +
            "resident's admission. The deadline says how long after that date a document is due.",
        ),
        {
          renewalInterval: select(
            'How Often',
            offered(lookups.documentRenewalIntervals, this.template()?.schedule?.renewalInterval),
            {
              required: true,
              defaultValue: 'never',
              half: true,
            },
          ),
          anchor: select('Based On', ({ scope }) => offered(anchorsFor(scope), this.template()?.schedule?.anchor), {
            detailed: true,
            half: true,
          }),
          deadlineInterval: select(
            'Deadline Interval',
            offered(lookups.documentDeadlineIntervals, this.template()?.schedule?.deadlineInterval).map((option) => ({
              ...option,
              description: option.description ?? undefined,
            })),
            { required: true, defaultValue: 'noDeadline', detailed: true },
          ),
        },
        section('Blank Template File'),
        note('A PDF to be filled in by hand or on screen, which is then uploaded to the document of one person.'),
        slot('file'),
      ),
      // Runs before the request is made. False stops the save, true lets it go on, and an object
      // adds its query to the request.
      beforeSave: (save) => this.goesOn(save),
      // With one argument the whole template counts as changed, so a new record always includes a
      // schedule.
      create: (template, params) =>
        DocumentTemplateFormPageActions.createDocumentTemplate({ documentTemplate: stored(template), params }),
      // The order of the arguments is turned round: stored wants the complete values first and the
      // changes second.
      toStored: (changes, template) => stored(template, changes),
      update: DocumentTemplateFormPageActions.updateDocumentTemplate,
    });
  });

  private async goesOn({ record: { requirement }, isNew }: Save<Template>) {
    // The stored requirement, to be compared with the one now in the form.
    const before = this.template()?.requirement;
    // Asks only if documents could lose their reason to exist. A new template has none, 'optional'
    // created none automatically, and under 'always' everyone still qualifies. So 'always' to
    // 'optional' asks, while 'optional' to 'residentPrn' and 'residentPrn' to 'always' do not.
    const removesDocuments = !isNew && before !== requirement && before !== 'optional' && requirement !== 'always';
    // Turns both ids into the labels that the user sees in the field, for instance 'Everyone' and
    // 'Nobody (Optional)'.
    const [from, to] = [before, requirement].map((id) => lookupValue('documentRequirements', id) ?? '');
    const message = html`<p>
        By changing the requirement from <b>${from}</b> to <b>${to}</b>, documents that were generated automatically
        under the old criteria will need to be removed from each resident who does not meet the new criteria.
      </p>
      <p>
        Verimo removes only documents that were generated automatically, have not been started and have no uploaded
        file. Documents that you created yourself, changed or added a file to are not removed.
      </p>
      <p>Would you like to continue?</p>`;
    // When no documents would be removed, the save goes on without a question. This has to come
    // before the upload, so that a refusal doesn't leave an uploaded file behind.
    if (!(await this.overlay.confirmWhen(removesDocuments, message, { title: 'Auto Document Removal' }))) return false;
    // The upload is awaited here, and the actions it returns go out with the save of the template
    // itself.
    return this.file ? { query: { $actions: await uploadAttachedFileActions(this.file) } } : true;
  }
}

/**
 * Used both to take these fields out of the changes and to see whether one of them is there, so a
 * further schedule field has to be added here and in the object built below.
 */
const SCHEDULE = ['renewalInterval', 'deadlineInterval', 'anchor'] as const;

/** The three answers about dates are one field of the record. It is sent whole when one of them has changed. */
function stored(template: Template, changes: Partial<Template> = template): Partial<DocumentTemplate> {
  // Without this the three would also be sent as top-level fields, which the record doesn't have.
  const rest = without(changes, ...SCHEDULE);
  // Looks for the name and not for a value, since an anchor changed to null is a change as well.
  // Without a schedule change, the schedule is left out altogether.
  if (!SCHEDULE.some((name) => name in changes)) return rest;
  // Read from the complete template, because the changes may hold just one of the three. If only
  // the interval becomes 'monthly', a deadline of 'week' and the anchor 'residentBirthDate' are
  // sent with it and not lost. An anchor that was never set is sent as null.
  const { renewalInterval, deadlineInterval, anchor = null } = template;
  return { ...rest, schedule: { renewalInterval, deadlineInterval, anchor } };
}
