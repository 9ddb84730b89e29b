import { afterNextRender, computed, inject, Injector, signal } from '@angular/core';
import type { FieldState } from '@angular/forms/signals';
import { Action, Store } from '@ngrx/store';
import { INVALID_FORM_MESSAGE } from '../../core/constants/invalid-form';
import { keepInput } from '../../core/device/unsaved-input';
import { endedSignatures, isFormLocked, isForFamily } from '../../core/documents/signing';
import { merged } from '../../core/helpers/merged';
import { without } from '../../core/helpers/without';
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
import { isField, type Items } from '../../ui/forms/fields';
import { injectAnswerText } from '../../ui/forms/inject-answer-text';
import { sender } from '../../ui/forms/send';
import { MISSING } from '../../ui/forms/validation';
import { OverlayService } from '../../ui/overlay/overlay.service';
import { answersToSave, changedQuestions, shownAnswers, storedAnswers } from './answers';
import { ChangedAnswer, changedAnswers } from './changed-answers';
import type { Answers } from './forms/shared-fields';
import { awaitsUser, isClosed, isTooEarly, ownQuestions, signersOf } from './own-part';
import { emptySections } from './sections';
import type { Signature } from './sign/signature';

/** How a page loads and saves its document. */
export interface FormRequests {
  fetch(id: string, params: RequestParams): Action;
  update(id: string, changes: Partial<DocumentRecord>, params: RequestParams): Action;
}

const SAVED_FOR = 3000;
const NOT_SAVED = 'Your answers were not saved';
const isRefusal = (error: unknown): error is ServerError => (error as Partial<ServerError>).code === 403;
const loadPad = () => import('./sign/signature-pad.modal');
/** How often a save begins anew because somebody else was faster. */
const ATTEMPTS = 5;

/** The answers and the signature of one form, from opening it to saving them. Create it in an injection context. */
export class FormEditor {
  readonly draft: Draft<Answers>;
  readonly isSaving = signal(false);
  private saving?: Promise<boolean>;
  /** Saves what was typed while nobody looks at the page. */
  private keeping?: Promise<unknown>;
  /** For a moment after each save. */
  readonly isSaved = signal(false);
  private readonly drawn = signal<(Signature & { participantId: string }) | undefined>(undefined);
  /** The answers as the user knows them: from opening the form, with what they have entered since. */
  private seen: Answers;
  /** The file that takes the place of the answers, as the user knows it. */
  private seenFile: string | null;

  private readonly me = inject(CurrentFacility).me;
  private readonly reader = this.me();
  /** Without its user, the store is empty: they log out, or change the facility. */
  readonly isDeleted = computed(
    () => this.me() === this.reader && !this.all().some(({ id }) => id === this.given().id),
  );
  /** A visitor's link has expired, or was replaced by a newer one. */
  readonly isLinkOver = signal(false);
  readonly isClosed = computed(() => this.isDeleted() || this.isLinkOver() || isClosed(this.document()));
  readonly signers = computed(() => signersOf(this.document()));
  /** The only questions that the user may answer; `undefined` if they fill in the whole form. */
  readonly ownQuestions = computed(() => (this.isClosed() ? [] : ownQuestions(this.document())));
  private readonly mayAnswer = computed(() => this.ownQuestions()?.length !== 0);
  readonly isUnwritten = computed(() => isTooEarly(this.document()));
  readonly maySign = computed(() => !this.isDeleted() && awaitsUser(this.document()));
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

  /** What was typed here and can't be saved any more, because somebody else has closed the form, or the link is over. */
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
    private readonly inPortal: boolean,
  ) {
    this.draft = new Draft<Answers>(items, () => shownAnswers(items, this.document()), {
      locked: (key) => this.ownQuestions()?.includes(key) === false,
    });
    this.seen = this.draft.start();
    this.seenFile = this.document().fileId;
    keepInput(() => this.isUnsaved(), {
      name: () => this.document().displayName,
      save: () => this.save(),
      finish: () => this.saving ?? this.keeping,
    });
    // now, because the connection may be gone when the form is filled in
    if (this.maySign()) loadPad().catch((error) => logger.warn('Signature pad not loaded ahead', { error }));
  }

  /** Signs in one role: somebody can be asked for several signatures. */
  async sign(participantId: string) {
    const { displayName, subject } = this.document();
    const subtitle = [displayName, subject.name].filter(Boolean).join(', ');
    const signature = await this.overlay.showModalSingleton<Signature>(loadPad, { subtitle }, { size: 'md-tall' });
    if (signature) this.drawn.set({ ...signature, participantId });
  }

  clearSignature() {
    this.drawn.set(undefined);
  }

  /** Resolves to true once the server has saved. */
  save({ complete = false } = {}) {
    return (this.saving ??= this.saveNow(complete).finally(() => (this.saving = undefined)));
  }

  /**
   * Saves the answers at once and in silence, because a phone may drop the page, and a link may end. What needs a question or
   * a correction stays in the form, and so does a signature.
   */
  keep() {
    if (!this.saving && !this.keeping) this.keeping = this.keepNow().finally(() => (this.keeping = undefined));
  }

  private async keepNow() {
    // a refusal brings the answers of others along
    for (let attempt = 1; attempt <= ATTEMPTS && this.mayKeep(); attempt++)
      if ((await this.submit({ isQuiet: true, mayRepeat: true })) !== 'outdated') return;
  }

  private mayKeep() {
    const kept = without(this.draft.edited(), ...this.unfinished());
    const isAnswered = this.hasAnswered() && Object.keys(kept).length > 0;
    return isAnswered && !this.isSubmitting() && !this.endsSignatures().length;
  }

  /**
   * The fields that are not saved in silence: with an error, with another answer by somebody else, and a number that would
   * disappear half typed, because it isn't shown once it is stored.
   */
  private unfinished() {
    const tree = this.draft.tree as Record<string, () => FieldState<unknown>>;
    const rivals = this.draft.replaced().map(({ path }) => path[0]);
    const isUnfinished = (key: string) =>
      key === 'resident_ssn' ||
      rivals.includes(key) ||
      tree[key]!()
        .errorSummary()
        .some(({ kind }) => kind !== MISSING);
    return this.items.filter(isField).flatMap(({ key }) => (isUnfinished(key) ? key : []));
  }

  private async saveNow(complete: boolean) {
    this.isSaving.set(true);
    let errors: ReturnType<typeof this.errors> = [];
    const agreed = new Set<string>();
    try {
      await this.keeping;
      for (let attempt = 1; ; attempt++) {
        // others may have answered since, and a save replaces all answers
        if (!(await this.refresh(NOT_SAVED))) return false;
        if (this.isClosed()) {
          const reason = 'Everyone has signed this form, or it was completed. It can no longer be changed.';
          await this.overlay.showAlert(reason, { title: 'Form Completed' });
          return false;
        }
        errors = this.errors(complete || this.isSubmitting() || !!this.signature());
        if (errors.length || !(await this.mayRecordFor(this.document().residentId))) return false;
        if (!(await this.acceptsNews())) return false;
        if (!(await this.confirm(agreed))) return false;
        const result = await this.submit({ complete, mayRepeat: attempt < ATTEMPTS });
        if (result !== 'outdated') return result;
      }
    } finally {
      this.isSaving.set(false);
      if (errors.length) await this.tellInvalid(errors);
    }
  }

  /** A form can be saved half-filled. Who signs, completes or sends it answers all that is required. */
  private errors(needsAll: boolean) {
    return this.draft
      .tree()
      .errorSummary()
      .filter(({ kind }) => needsAll || kind !== MISSING);
  }

  private refresh(title: string) {
    const params: RequestParams = {
      errorMessages: { skip: true },
      onError: (error) =>
        isRefusal(error) ? this.refused(error, title) : this.overlay.showErrorMessage(error, { title }),
    };
    return this.send((more) => this.requests.fetch(this.document().id, more), params);
  }

  /** To a visitor whose link is over, it matters first that nothing was saved. */
  private refused({ message }: ServerError, title: string) {
    this.isLinkOver.set(this.inPortal);
    return this.overlay.showAlert(html`${message}`, title);
  }

  /** `outdated`: others have saved since the form was refreshed, and the server has refused to replace their answers. */
  private async submit({ complete = false, mayRepeat = false, isQuiet = false }): Promise<boolean | 'outdated'> {
    const { id, status, formData, fileId } = this.document();
    this.draft.sends(); // gives ids to new rows
    const left = isQuiet ? this.unfinished() : [];
    if (left.length) this.draft.refused(...left);
    const edited = without(this.draft.edited(), ...left);
    const record = this.draft.record();
    const signature = isQuiet ? undefined : this.signature();
    const start = this.draft.start();
    for (const [key, value] of Object.entries(edited))
      this.seen = { ...this.seen, [key]: merged(start[key], value, this.seen[key], undefined, [key]) };
    const action = record['submitToLicensing']
      ? { submitToLicensingForDeathReport: true }
      : complete
        ? { completeDocument: true }
        : signature && {
            signDocumentForm: { signatureImage: signature.signatureImage, participantId: signature.participantId },
          };
    const changes = this.changes(left);
    let isOutdated = false;
    const done = await this.send((params) => this.requests.update(id, changes, params), {
      query: {
        $seen: { [id]: { formData, status, ...(signature && { fileId }) } },
        ...(action && { $actions: [action] }),
      },
      ...(signature && { loading: 'Signing document...', toast: 'Document signed successfully!' }),
      onError: (error) => {
        isOutdated = mayRepeat && outdatedBy(error).length > 0;
        return isQuiet && isRefusal(error) && this.refused(error, NOT_SAVED);
      },
      errorMessages: { skip: () => isOutdated || isQuiet },
    });
    if (!done) return isOutdated && 'outdated';
    if (!isQuiet) {
      this.clearSignature();
      this.toReview.set([]);
    }
    const { formData: kept } = done.reply as DocumentRecord;
    // such as a social security number
    const isElsewhere = Object.keys(edited).some((key) => !(key in (kept ?? {})));
    if (isElsewhere && !isQuiet) await this.refresh('Your answers were saved, but could not be loaded again');
    // its picture comes with the answers only
    else if (signature) await this.refresh('The document was signed, but could not be loaded again');
    this.draft.saved();
    this.isSaved.set(true);
    setTimeout(() => this.isSaved.set(false), SAVED_FOR);
    return true;
  }

  /** `left`: fields that stay as they are stored. */
  private changes(left: readonly string[] = []): Partial<DocumentRecord> {
    if (!this.mayAnswer()) return {};
    const { status, formConfig } = this.document();
    const [record, edited] = [this.draft.record(), this.draft.edited()].map((answers) => without(answers, ...left));
    return {
      formData: answersToSave(record!, edited!, storedAnswers(this.items, this.document())),
      formSchemaVersion: formConfig!.schemaVersion,
      ...(status === 'new' && { status: 'data' }),
    };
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
    const changed = (signature ? changedAnswers(this.items, this.seen, now, this.text) : []).filter(
      (one) => !rivals.some((rival) => isSameQuestion(rival, one)),
    );
    const { fileId } = this.document();
    const isOtherFile = !!signature && fileId !== this.seenFile;
    if (signature) {
      this.seen = now;
      this.seenFile = fileId;
    }
    const parts = [
      isOtherFile && '<p>The file of this form was added, replaced or removed since you opened the form.</p>',
      changed.length && `<p>Others have changed these answers since you opened this form:</p>${listOf(changed)}`,
      isNews && `<p>Others have also answered these questions. Your answers would replace theirs:</p>${listOf(rivals)}`,
    ].filter(Boolean);
    if (!parts.length) return true;
    const isAccepted = await this.overlay.mayGoOn(parts.join(''), {
      title: 'Changed Answers',
      goOn: signature ? 'Sign' : 'Save',
      goBack: 'Review First',
    });
    this.toReview.set(isAccepted ? [] : rivals);
    return isAccepted;
  }

  /** Whose signature the next save ends, because they have signed other answers. */
  private endsSignatures() {
    if (!this.hasAnswered()) return [];
    const document = this.document();
    const changed = changedQuestions(this.items, document, { ...document, ...this.changes() });
    return endedSignatures(document.formConfig, document.participants, changed);
  }

  /** What else there is to know before saving. `agreed` has the questions that the user has answered already. */
  private async confirm(agreed: Set<string>) {
    const ended = this.endsSignatures();
    const names = ended.map(({ isUser, signerIdentity }) => (isUser ? 'you' : this.names.transform(signerIdentity)));
    const haveTo = names.length > 1 || names[0] === 'you' ? 'have to' : 'has to';
    const questions: { message: string; title: string; goOn: string; goBack: string }[] = [];
    if (names.length)
      questions.push({
        message: `These answers were already signed. If you save your changes, ${html`<b>${names.join(' and ')}</b>`} ${haveTo} sign again.`,
        title: 'Form Already Signed',
        goOn: this.signature() ? 'Save & Sign' : 'Save',
        goBack: 'Go Back',
      });
    const { empty, isLast } = this.leftOut(ended);
    if (empty.length)
      questions.push({
        message: [
          html`Nothing is filled in under ${empty.join(', ')}.`,
          ...(isLast ? ['After your signature, nothing more can be added.'] : []),
          'Sign now?',
        ].join(' '),
        title: 'Unanswered Questions',
        goOn: 'Sign',
        goBack: 'Go Back',
      });
    if (this.isSubmitting() && !this.draft.record()['dateAndTimeOfDeath'])
      questions.push({
        message: "The date of death is empty. After the report is sent, it can't be changed. Send it anyway?",
        title: 'Date of Death Missing',
        goOn: 'Send',
        goBack: 'Go Back',
      });
    for (const { message, ...options } of questions) {
      if (!agreed.has(message) && !(await this.overlay.mayGoOn(message, options))) return false;
      agreed.add(message);
    }
    return true;
  }

  /** The sections that a signature would leave empty, if its signer is the one to fill them in. */
  private leftOut(ended: readonly { id: string }[]) {
    const { formConfig, participants } = this.document();
    const own = participants.find(({ id }) => id === this.signature()?.participantId);
    if (!own || this.ownQuestions()) return { empty: [], isLast: false };
    const isEnded = (id: string) => ended.some((one) => one.id === id);
    const after = participants.map((one) => ({
      ...one,
      signedAt: one === own ? 'now' : isEnded(one.id) ? null : one.signedAt,
    }));
    const isLast = isFormLocked(formConfig, after);
    const asked = this.items.filter((item) => !isField(item) || !isForFamily(formConfig, item.key));
    return { empty: isLast || own.role === 'physician' ? emptySections(asked, this.draft.record()) : [], isLast };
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
