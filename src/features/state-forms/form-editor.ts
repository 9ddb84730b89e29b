import { afterNextRender, computed, inject, Injector, signal } from '@angular/core';
import { Action, Store } from '@ngrx/store';
import { INVALID_FORM_MESSAGE } from '../../core/constants/invalid-form';
import { keepInput } from '../../core/device/unsaved-input';
import { isUnwritten, mayAnswer, relevantParticipants } from '../../core/documents/signing';
import { logger } from '../../core/logging/logger';
import type { DocumentRecord } from '../../data/entities/records';
import type { RequestParams } from '../../data/requests/requests';
import { outdatedBy, type ServerError } from '../../data/server/service';
import { DocumentVM, DocumentVMSelectors } from '../../store/documents/document-views';
import { CurrentFacility } from '../../store/session/current-facility';
import { html } from '../../ui/components/html';
import { PersonNamePipe } from '../../ui/pipes/text-pipes';
import { askIfResidentLeft } from '../../ui/forms/ask-if-resident-left';
import { Draft } from '../../ui/forms/draft';
import type { Items } from '../../ui/forms/fields';
import { injectAnswerText } from '../../ui/forms/inject-answer-text';
import { sender } from '../../ui/forms/send';
import { MISSING } from '../../ui/forms/validation';
import { OverlayService } from '../../ui/overlay/overlay.service';
import { answersToSave, shownAnswers, storedAnswers } from './answers';
import { ChangedAnswer, changedAnswers } from './changed-answers';
import type { Answers } from './forms/shared-fields';
import type { Signature } from './sign/signature';

/** How a page loads and saves its document. */
export interface FormRequests {
  fetch(id: string, params: RequestParams): Action;
  update(id: string, changes: Partial<DocumentRecord>, params: RequestParams): Action;
}

const SAVED_FOR = 3000;
const loadPad = () => import('./sign/signature-pad.modal');
/** How often a save begins anew because somebody else was faster. */
const ATTEMPTS = 5;

/** The answers and the signature of one form, from opening it to saving them. Create it in an injection context. */
export class FormEditor {
  readonly draft: Draft<Answers>;
  readonly isSaving = signal(false);
  private saving?: Promise<boolean>;
  /** For a moment after each save. */
  readonly isSaved = signal(false);
  private readonly drawn = signal<(Signature & { seen: Answers; participantId: string }) | undefined>(undefined);

  private readonly me = inject(CurrentFacility).me;
  private readonly reader = this.me();
  /** Without its user, the store is empty: they log out, or change the facility. */
  readonly isDeleted = computed(
    () => this.me() === this.reader && !this.all().some(({ id }) => id === this.given().id),
  );
  /** Nobody can change a form that everybody has signed, or that is complete. */
  readonly isClosed = computed(
    () => this.isDeleted() || this.document().isLocked || this.document().status === 'complete',
  );
  readonly signers = computed(() => {
    const { formConfig, participants } = this.document();
    return relevantParticipants(formConfig, participants).filter(({ role }) => role !== 'editor');
  });
  private readonly own = computed(() => this.document().participants.filter(({ isUser }) => isUser));
  readonly mayAnswer = computed(() => !this.isClosed() && mayAnswer(this.document().formConfig, this.own()));
  readonly isUnwritten = computed(() => isUnwritten(this.document().formConfig, this.own(), this.document()));
  /** Whether the form waits for a signature of the user. */
  readonly maySign = computed(
    () =>
      !this.isClosed() &&
      !this.isUnwritten() &&
      this.document().isCurrentVersion &&
      this.signers().some(({ isUser, hasSigned }) => isUser && !hasSigned),
  );
  /** Waits for the next save. */
  readonly signature = computed(() => (this.maySign() ? this.drawn() : undefined));
  private readonly hasAnswered = computed(
    () => this.mayAnswer() && Object.keys(this.draft.edited()).some((key) => key !== 'submitToLicensing'),
  );
  readonly isUnsaved = computed(() => this.hasAnswered() || !!this.signature());
  /** Whether the next save sends the report to the agency. */
  readonly isSubmitting = computed(() => !!this.draft.record()['submitToLicensing']);
  /** A report can be sent to the agency without any other change. */
  readonly canSave = computed(() => !this.isSaving() && !this.isClosed() && (this.isUnsaved() || this.isSubmitting()));

  /** What was typed here and can't be saved any more, because somebody else has closed the form. */
  readonly tooLate = computed(() =>
    this.isClosed() ? changedAnswers(this.items, this.draft.start(), this.draft.record(), this.text) : [],
  );
  /** What others have answered in the meantime where the user has, too: in sight until one of both is saved. */
  readonly toReview = signal<readonly ChangedAnswer[]>([]);
  /** Those that the user knows of, and is not asked about again. */
  private known: readonly ChangedAnswer[] = [];

  private readonly injector = inject(Injector);
  private readonly overlay = inject(OverlayService);
  private readonly send = sender();
  private readonly text = injectAnswerText();
  private readonly names = new PersonNamePipe();
  private readonly mayRecordFor = askIfResidentLeft();

  private readonly all = inject(Store).selectSignal(DocumentVMSelectors.selectDocumentVMs);
  /** From the store: an input of the component would still have the answers from before the latest reply. */
  private readonly document = computed(() => this.all().find(({ id }) => id === this.given().id) ?? this.given());

  constructor(
    private readonly given: () => DocumentVM,
    private readonly items: Items<Answers>,
    private readonly requests: FormRequests,
  ) {
    this.draft = new Draft<Answers>(items, () => shownAnswers(items, this.document()), {
      locked: () => !this.mayAnswer(),
    });
    keepInput(() => this.isUnsaved(), {
      name: () => this.document().displayName,
      save: () => this.save(),
      finish: () => this.saving,
    });
    // now, because the connection may be gone when the form is filled in
    if (this.maySign()) loadPad().catch((error) => logger.warn('Signature pad not loaded ahead', { error }));
  }

  /** Signs in one role: somebody can be asked for several signatures. */
  async sign(participantId: string) {
    const seen = this.draft.start();
    const { displayName, subject } = this.document();
    const subtitle = [displayName, subject.name].filter(Boolean).join(', ');
    const signature = await this.overlay.showModalSingleton<Signature>(loadPad, { subtitle }, { size: 'md-tall' });
    if (signature) this.drawn.set({ ...signature, seen, participantId });
  }

  clearSignature() {
    this.drawn.set(undefined);
  }

  /** Resolves to true once the server has saved. */
  save({ complete = false } = {}) {
    return (this.saving ??= this.saveNow(complete).finally(() => (this.saving = undefined)));
  }

  private async saveNow(complete: boolean) {
    this.isSaving.set(true);
    let errors: ReturnType<typeof this.errors> = [];
    let isConfirmed = false;
    try {
      for (let attempt = 1; ; attempt++) {
        // others may have answered since, and a save replaces all answers
        if (!(await this.refresh('Your answers were not saved'))) return false;
        if (this.isClosed()) {
          const reason = 'Everyone has signed this form, or it was completed. It can no longer be changed.';
          await this.overlay.showAlert(reason, { title: 'Form Completed' });
          return false;
        }
        errors = this.errors(complete);
        if (errors.length || !(await this.mayRecordFor(this.document().residentId))) return false;
        if (!(await this.acceptsNews())) return false;
        if (!isConfirmed && !(await this.confirm())) return false;
        isConfirmed = true;
        const result = await this.submit(complete, attempt < ATTEMPTS);
        if (result !== 'outdated') return result;
      }
    } finally {
      this.isSaving.set(false);
      if (errors.length) await this.tellInvalid(errors);
    }
  }

  /** A form can be saved half-filled. Who signs, completes or sends it answers all that is required. */
  private errors(complete: boolean) {
    const needsAll = complete || this.isSubmitting() || !!this.signature();
    return this.draft
      .tree()
      .errorSummary()
      .filter(({ kind }) => needsAll || kind !== MISSING);
  }

  private refresh(title: string) {
    const params: RequestParams = {
      errorMessages: { skip: true },
      // to a visitor whose link has just expired, it matters first that nothing was saved
      onError: (error) => {
        const { code, message } = error as ServerError;
        return code === 403
          ? this.overlay.showAlert(html`${message}`, title)
          : this.overlay.showErrorMessage(error, { title });
      },
    };
    return this.send((more) => this.requests.fetch(this.document().id, more), params);
  }

  /** `outdated`: others have saved since the form was refreshed, and the server has refused to replace their answers. */
  private async submit(complete: boolean, mayRepeat: boolean): Promise<boolean | 'outdated'> {
    const { id, status, formConfig, formData } = this.document();
    this.draft.sends(); // gives ids to new rows
    const edited = this.draft.edited();
    const record = this.draft.record();
    const signature = this.signature();
    const action = record['submitToLicensing']
      ? { submitToLicensingForDeathReport: true }
      : complete
        ? { completeDocument: true }
        : signature && {
            signDocumentForm: { signatureImage: signature.signatureImage, participantId: signature.participantId },
          };
    const changes: Partial<DocumentRecord> = this.mayAnswer()
      ? {
          formData: answersToSave(record, edited, storedAnswers(this.items, this.document())),
          formSchemaVersion: formConfig!.schemaVersion,
          ...(status === 'new' && { status: 'data' }),
        }
      : {};
    let isOutdated = false;
    const done = await this.send((params) => this.requests.update(id, changes, params), {
      query: { $seen: { [id]: { formData, status } }, ...(action && { $actions: [action] }) },
      ...(signature && { loading: 'Signing document...', toast: 'Document signed successfully!' }),
      onError: (error) => (isOutdated = mayRepeat && outdatedBy(error).length > 0),
      errorMessages: { skip: () => isOutdated },
    });
    if (!done) return isOutdated && 'outdated';
    this.clearSignature();
    this.toReview.set([]);
    const { formData: kept } = done.reply as DocumentRecord;
    // such as a social security number
    const isElsewhere = Object.keys(edited).some((key) => !(key in (kept ?? {})));
    if (isElsewhere) await this.refresh('Your answers were saved, but could not be loaded again');
    // its picture comes with the answers only
    else if (signature) await this.refresh('The document was signed, but could not be loaded again');
    this.draft.saved();
    this.isSaved.set(true);
    setTimeout(() => this.isSaved.set(false), SAVED_FOR);
    return true;
  }

  /** Nobody signs answers that they have not seen, or replaces those of others without knowing. */
  private async acceptsNews() {
    const record = this.draft.record();
    const rivals = this.mayAnswer() ? changedAnswers(this.items, this.draft.others, record, this.text) : [];
    const isNews = !rivals.every((one) =>
      this.known.some((known) => isSameQuestion(known, one) && known.before === one.before),
    );
    this.known = rivals;

    const signature = this.signature();
    const now = this.draft.start();
    const changed = (signature ? changedAnswers(this.items, signature.seen, now, this.text) : []).filter(
      (one) => !rivals.some((rival) => isSameQuestion(rival, one)),
    );
    if (signature) this.drawn.set({ ...signature, seen: now });
    const parts = [
      changed.length && `<p>Others have changed these answers since you signed:</p>${listOf(changed)}`,
      isNews && `<p>Others have also answered these questions. Your answers would replace theirs:</p>${listOf(rivals)}`,
    ].filter(Boolean);
    const texts = { title: 'Changed Answers', primaryButtonText: signature ? 'Sign' : 'Save' };
    if (!parts.length) return true;
    const isAccepted = await this.overlay.confirm(parts.join(''), { ...texts, secondaryButtonText: 'Review First' });
    this.toReview.set(isAccepted ? [] : rivals);
    return isAccepted;
  }

  /** A report can be sent only once, and others may have signed what is about to change. */
  private async confirm() {
    const signed = this.hasAnswered() ? this.signers().filter(({ hasSigned }) => hasSigned) : [];
    const names = signed.map(({ signerIdentity }) => this.names.transform(signerIdentity)).join(', ');
    const isEmpty = this.isSubmitting() && !this.draft.record()['dateAndTimeOfDeath'];
    return (
      (await this.overlay.confirmWhen(
        names.length > 0,
        html`<p>Already signed by <b>${names}</b>. Their signatures will stand below your changes.</p>
          <p>Save your changes?</p>`,
        { title: 'Form Already Signed' },
      )) &&
      (await this.overlay.confirmWhen(
        isEmpty,
        "The date of death is empty. After the report is sent, it can't be changed. Send it anyway?",
        { title: 'Date of Death Missing', danger: true },
      ))
    );
  }

  private async tellInvalid(errors: ReturnType<typeof this.errors>) {
    await this.overlay.showAlert(INVALID_FORM_MESSAGE, { title: 'Form fields invalid' });
    afterNextRender(() => this.draft.goToFirstError(errors), { injector: this.injector });
  }
}

const isSameQuestion = (a: ChangedAnswer, b: ChangedAnswer) => a.label === b.label && a.section === b.section;
const listOf = (answers: readonly ChangedAnswer[]) =>
  `<ul>${answers
    .map(({ label, section, before, after }) => {
      const place = section && ` (${section})`;
      return html`<li><b>${label}</b>${place}: ${before || '–'} → ${after || '–'}</li>`;
    })
    .join('')}</ul>`;
