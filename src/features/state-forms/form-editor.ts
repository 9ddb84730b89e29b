import { afterNextRender, computed, inject, Injector, signal } from '@angular/core';
import { Action, Store } from '@ngrx/store';
import { keepInput } from '../../core/device/unsaved-input';
import { mayAnswer, relevantParticipants } from '../../core/documents/signing';
import type { DocumentRecord } from '../../data/entities/records';
import type { RequestParams } from '../../data/requests/requests';
import { DocumentVM, DocumentVMSelectors } from '../../store/documents/document-views';
import { html } from '../../ui/components/html';
import { Draft } from '../../ui/forms/draft';
import { isField, Items } from '../../ui/forms/fields';
import { sender } from '../../ui/forms/send';
import { evaluate } from '../../ui/forms/values';
import { OverlayService } from '../../ui/overlay/overlay.service';
import { answerText } from './answer-text';
import { answersToSave, changedByOthers, shownAnswers } from './answers';
import type { Answers } from './forms/state-form';
import type { Signature } from './sign/signature';

/** How a page loads and saves its document. */
export interface FormRequests {
  fetch(id: string, params: RequestParams): Action;
  update(id: string, changes: Partial<DocumentRecord>, params: RequestParams): Action;
}

const INVALID =
  'The form could not be submitted because some fields are invalid. ' +
  'Please fix the invalid fields (typically displayed in red) and try again.';
const SAVED_FOR = 3000;

/** The answers and the signature of one form, from opening it to saving them. Create it in an injection context. */
export class FormEditor {
  readonly draft: Draft<Answers>;
  readonly isSaving = signal(false);
  /** For a moment after each save. */
  readonly isSaved = signal(false);
  private readonly drawn = signal<(Signature & { seen: Answers }) | undefined>(undefined);

  /** Nobody can change a form that everybody has signed, or that is complete. */
  readonly isClosed = computed(() => this.document().isLocked || this.document().status === 'complete');
  readonly signers = computed(() => {
    const { formConfig, participants } = this.document();
    return relevantParticipants(formConfig, participants).filter(({ role }) => role !== 'editor');
  });
  /** Whether the form waits for a signature of the user. */
  readonly maySign = computed(
    () => !this.isClosed() && this.signers().some(({ isUser, hasSigned }) => isUser && !hasSigned),
  );
  readonly mayAnswer = computed(() => {
    const { formConfig, participants } = this.document();
    const own = participants.filter(({ isUser }) => isUser);
    return !this.isClosed() && mayAnswer(formConfig, own);
  });
  /** Waits for the next save. */
  readonly signature = computed(() => (this.maySign() ? this.drawn() : undefined));
  private readonly hasAnswered = computed(
    () => this.mayAnswer() && Object.keys(this.draft.edited()).some((key) => key !== 'submitToLicensing'),
  );
  readonly isUnsaved = computed(() => this.hasAnswered() || !!this.signature());
  /** A report can be sent to the agency without any other change. */
  readonly canSave = computed(
    () => !this.isSaving() && !this.isClosed() && (this.isUnsaved() || !!this.draft.record()['submitToLicensing']),
  );

  /** What was typed here and can't be saved any more, because somebody else has closed the form. */
  readonly tooLate = computed(() => {
    const record = this.draft.record();
    const edited = this.isClosed() ? this.draft.edited() : {};
    return this.items
      .filter(isField)
      .filter(({ key }) => key in edited && key !== 'submitToLicensing')
      .map((field) => ({ label: evaluate(field.label, record), text: field.row ? '' : this.text(field, record) }));
  });

  private readonly injector = inject(Injector);
  private readonly overlay = inject(OverlayService);
  private readonly send = sender();
  private readonly text = answerText();

  private readonly all = inject(Store).selectSignal(DocumentVMSelectors.selectDocumentVMs);
  /** From the store: an input of the component would still have the answers from before the latest reply. */
  private readonly document = computed(() => this.all().find(({ id }) => id === this.given().id) ?? this.given());

  constructor(
    private readonly given: () => DocumentVM,
    private readonly items: Items<Answers>,
    private readonly requests: FormRequests,
  ) {
    this.draft = new Draft<Answers>(items, () => shownAnswers(this.document()), {
      locked: () => !this.mayAnswer(),
    });
    keepInput(() => this.isUnsaved());
  }

  async sign() {
    const load = () => import('./sign/signature-pad.modal').then(({ SignaturePadModal }) => SignaturePadModal);
    const { displayName, subject } = this.document();
    const subtitle = [displayName, subject.name].filter(Boolean).join(', ');
    const signature = await this.overlay.showModal<Signature>(load, { subtitle }, { size: 'md-tall' });
    if (signature) this.drawn.set({ ...signature, seen: this.draft.record() });
  }

  clearSignature() {
    this.drawn.set(undefined);
  }

  /** Resolves to true once the server has saved. */
  async save({ complete = false } = {}) {
    if (this.isSaving()) return false;
    this.isSaving.set(true);
    let isValid = true;
    try {
      // others may have answered since, and a save replaces all answers
      if (!(await this.refresh('Your answers were not saved'))) return false;
      if (this.isClosed()) {
        const reason = "Everyone has signed this form, or it was completed. It can't be changed any more.";
        await this.overlay.showAlert(reason, { title: 'Form Completed' });
        return false;
      }
      isValid = this.draft.tree().errorSummary().length === 0;
      return isValid && (await this.acceptsNews()) && (await this.submit(complete));
    } finally {
      this.isSaving.set(false);
      if (!isValid) await this.tellInvalid();
    }
  }

  /** Asks before anything is lost. False: the user stays. */
  async mayLeave() {
    if (!this.isUnsaved()) return true;
    const question = 'You have unsaved changes, Would you like to save before leaving?';
    const wantsToSave = await this.overlay.confirm(question, { title: 'Unsaved Changes', backdropDismiss: false });
    return !wantsToSave || this.save();
  }

  private refresh(title: string) {
    const params: RequestParams = {
      errorMessages: { skip: true },
      onError: (error) => this.overlay.showErrorMessage(error, { title }),
    };
    return this.send((more) => this.requests.fetch(this.document().id, more), params);
  }

  private async submit(complete: boolean) {
    const { id, status, formConfig, formData } = this.document();
    const edited = this.draft.edited();
    const record = this.draft.record();
    const signature = this.signature();
    const action = record['submitToLicensing']
      ? { submitToLicensingForDeathReport: true }
      : complete
        ? { completeDocument: true }
        : signature && { signDocumentForm: { signatureImage: signature.signatureImage } };
    const changes: Partial<DocumentRecord> = this.mayAnswer()
      ? {
          formData: answersToSave(record, edited, formData),
          formSchemaVersion: formConfig!.schemaVersion,
          ...(status === 'new' && { status: 'data' }),
        }
      : {};
    const done = await this.send((params) => this.requests.update(id, changes, params), {
      ...(action && { query: { $actions: [action] } }),
      ...(signature && { loading: 'Signing document...', toast: 'Document signed successfully!' }),
    });
    if (!done) return false;
    this.clearSignature();
    await this.forget(Object.keys(edited), done.reply as DocumentRecord);
    this.isSaved.set(true);
    setTimeout(() => this.isSaved.set(false), SAVED_FOR);
    return true;
  }

  /** What the server doesn't keep among the answers, such as a social security number, is saved all the same. */
  private async forget(saved: readonly string[], { formData }: DocumentRecord) {
    const elsewhere = saved.filter((key) => !(key in (formData ?? {})) || key === 'submitToLicensing');
    if (!elsewhere.length) return;
    await this.refresh('Your answers were saved, but could not be loaded again');
    this.draft.reset(...elsewhere);
  }

  /** Nobody signs answers that they have not seen. */
  private async acceptsNews() {
    const signature = this.signature();
    if (!signature) return true;
    const now = this.draft.record();
    const changed = changedByOthers(signature.seen, now, this.draft.edited());
    const rows = this.items.filter(isField).flatMap((field) => {
      if (!changed.includes(field.key)) return [];
      const label = evaluate(field.label, now);
      if (field.row) return html`<li><b>${label}</b> (list)</li>`;
      const [before, after] = [signature.seen, now].map((answers) => this.text(field, answers) || '–');
      return html`<li><b>${label}</b>: ${before} → ${after}</li>`;
    });
    if (!rows.length) return true;
    const message = `<p>Others have changed these answers since you signed:</p><ul>${rows.join('')}</ul>`;
    const texts = { title: 'Changed Answers', primaryButtonText: 'Sign', secondaryButtonText: 'Review First' };
    const isAccepted = await this.overlay.confirm(message, texts);
    this.drawn.set({ ...signature, seen: now });
    return isAccepted;
  }

  private async tellInvalid() {
    await this.overlay.showAlert(INVALID, { title: 'Form fields invalid' });
    afterNextRender(() => this.draft.goToFirstError(), { injector: this.injector });
  }
}
