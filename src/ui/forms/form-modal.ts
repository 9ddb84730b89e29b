import {
  afterNextRender,
  Component,
  computed,
  contentChildren,
  inject,
  Injector,
  input,
  OnInit,
  output,
  runInInjectionContext,
  signal,
} from '@angular/core';
import { submit } from '@angular/forms/signals';
import { INVALID_FORM_MESSAGE } from '../../core/constants/invalid-form';
import { keepInput } from '../../core/device/unsaved-input';
import { isEqual } from '../../core/helpers/is-equal';
import type { Loader } from '../../data/loading/loader';
import type { PageEvent, RequestParams } from '../../data/requests/requests';
import { classOf, outdatedBy, type ServerError } from '../../data/server/service';
import { PermissionService } from '../../store/session/permission.service';
import { html } from '../components/html';
import { VrmLoadState } from '../components/load-state';
import { VrmModalFrame } from '../overlay/modal-frame';
import { OverlayService } from '../overlay/overlay.service';
import { VerimoModal } from '../overlay/verimo-modal';
import { askIfResidentLeft } from './ask-if-resident-left';
import { Draft } from './draft';
import { VrmFormTemplate } from './form-field';
import { isField, Items } from './fields';
import { followStore } from './follow-store';
import { VrmFormFields } from './form-fields';
import { stepWithError, VrmFormSteps } from './form-steps';
import { Both, oneOf, RecordForm } from './record-form';
import { VrmRivalsNote } from './rivals-note';
import { sender } from './send';

type Row = { id?: string };

let count = 0;

/**
 * The modal for all record forms: title, fields, submit and cancel. It closes only after the server has saved, with the
 * saved record as its result. If saving fails, it stays open with everything that was typed.
 */
@Component({
  selector: 'vrm-form-modal',
  imports: [VrmFormFields, VrmFormSteps, VrmLoadState, VrmModalFrame, VrmRivalsNote],
  templateUrl: './form-modal.html',
  styleUrl: './form-modal.css',
})
export class VrmFormModal<T extends object> implements OnInit {
  readonly form = input.required<RecordForm<T, any>>();
  /** The record to edit. Without it, the form creates a new one. */
  readonly record = input<(Partial<T> & { id: string }) | null>();
  /** Initial values of a new record. Values without a field are saved, too. */
  readonly initialValues = input<Partial<T>>({});
  /** Values that somebody else proposes. They fill the form as if the user had typed them. */
  readonly proposed = input<Partial<T>>();
  /**
   * The record is incomplete, for example because its phones are still loading. Saving it now would lose them, so the
   * submit button is disabled. A text tells the user what is loading.
   */
  readonly loading = input<boolean | string>(false);
  /** Brings what the record still lacks. Until it is ready, nothing can be saved. */
  readonly loader = input<Loader>();
  /** For a form inside a page. In a modal, use the modal's result. */
  readonly closed = output<T | undefined>();

  protected readonly id = `vrm-form-${++count}`;
  /** The current state of the form, for templates that the form draws itself. */
  draft!: Draft<T>;
  protected readonly templates = contentChildren(VrmFormTemplate);
  protected readonly step = signal(0);
  protected readonly items = computed((): Items<T> => {
    const { fields, steps } = this.form();
    const shown: readonly string[] | undefined = steps?.[this.step()]?.fields;
    return shown ? fields.filter((item) => isField(item) && shown.includes(item.key)) : fields;
  });
  private readonly frame = inject<VerimoModal<T>>(VerimoModal, { optional: true });
  private readonly injector = inject(Injector);
  private readonly overlay = inject(OverlayService);
  private readonly permissions = inject(PermissionService);
  private readonly send = sender({ ofForm: true });
  /** It may stay for a moment, with values that are saved or given up. */
  private isClosed = false;
  /** What an earlier attempt saved, although the user heard nothing of it. The next one changes that. */
  private readonly saved = signal<(Partial<T> & { id: string }) | undefined>(undefined);
  private readonly given = computed(() => this.saved() ?? this.record());
  private readonly followed = followStore<Partial<T> & { id: string }>(this.given, () =>
    this.form().fields.flatMap((item) => (isField(item) && item.row ? item.key : [])),
  );
  protected readonly stored = computed(() => (this.form().followsItself ? this.given() : this.followed()));
  /** The record as the user saw it first, or was told later that a colleague had changed it. */
  private seen: RequestParams['seen'];
  private seenRivals = '[]';
  private readonly mayRecordFor = askIfResidentLeft();
  /** What may have been saved without a response. The next attempt sends it again, even if the user has taken it back. */
  private unanswered: readonly (keyof T)[] = [];

  ngOnInit() {
    runInInjectionContext(this.injector, () => {
      const record = this.record();
      this.seen = record ? [record] : [];
      const stored = () => (this.stored() ?? this.initialValues()) as Partial<T>;
      this.draft = new Draft<T>(this.form().fields, stored, { proposed: this.proposed });
      keepInput(() => !this.isClosed && this.draft.hasChanged(), { name: () => this.say(this.form().title) });
    });
  }

  /** Whose record it is: as chosen in the form, or known from the start. The frame shows it in every form. */
  protected readonly residentId = computed(() => {
    const chosen = this.draft.record();
    const sources = 'residentId' in chosen ? [chosen] : [this.form(), this.stored(), this.initialValues()];
    return sources.map((one) => (one as { residentId?: string | null } | undefined)?.residentId).find(Boolean);
  });

  protected isIncomplete() {
    return !!this.loading() || (this.loader()?.state() ?? 'ready') !== 'ready';
  }

  protected say(text: Both | ((record: T) => string)) {
    return typeof text === 'function' ? text(this.draft.record()) : oneOf(text, !this.stored());
  }

  protected may() {
    const { permissionArea: area, permission, mayUpdate } = this.form();
    if (permission) return this.permissions.hasPermission(permission);
    const stored = this.stored();
    if (!area || (stored && mayUpdate?.(stored))) return true;
    return this.permissions.hasPermission(`${area}.${stored ? 'update' : 'create'}`);
  }

  /** Angular's `submit` ignores a second tap while the first request is pending. */
  protected submit() {
    return submit(this.draft.tree, { action: () => this.save(), onInvalid: () => void this.tellInvalid() });
  }

  /** Closes the form from its own templates, for example after a proposal was rejected. */
  close(result?: T) {
    this.isClosed = true;
    this.closed.emit(result);
    this.frame?.close(result);
  }

  protected async leave() {
    if ((await this.form().beforeLeave?.()) !== false) this.close();
  }

  /** What somebody else has saved since the user looked at the form must not be replaced unseen. */
  private async mayReplace() {
    const rivals = JSON.stringify(this.draft.replaced());
    if (!this.form().showsRivals || rivals === this.seenRivals) return true;
    this.seenRivals = rivals;
    const message =
      'A colleague has changed the same values. They are shown at the top of the form. Replace them with yours?';
    return this.overlay.mayGoOn(message, {
      title: 'Changed by a Colleague',
      goOn: 'Replace',
      goBack: 'Review First',
    });
  }

  private async save() {
    if (!(await this.mayRecordFor(this.residentId())) || !(await this.mayReplace())) return;
    const { beforeSave, create, update, request } = this.form();
    const stored = this.stored();
    const list = stored ? undefined : this.listOfNew();
    const answers = () => {
      this.draft.sends();
      const record = this.draft.record();
      const again = Object.fromEntries(this.unanswered.map((key) => [key, record[key]])) as Partial<T>;
      return { record, changes: { ...again, ...this.draft.changes() } };
    };
    const more = (await beforeSave?.({ ...answers(), isNew: !stored })) ?? true;
    if (!more) return;
    // a question may have changed an answer
    const { record, changes } = answers();
    const { onError, ...params } = this.paramsWith(request, more === true ? {} : more);
    const asksForMore = Object.keys(params.query ?? {}).length > 0;
    if (stored && !asksForMore && !Object.keys(changes).length) return this.close(stored as T & { id: string });
    const whole = { ...this.initialValues(), ...record };
    for (const key of this.draft.untouchedTimes() as (keyof T)[]) {
      delete whole[key];
      delete changes[key];
    }
    const event = stored
      ? update && ((params: RequestParams) => this.updating({ id: stored.id, changes, params }))
      : create && ((params: RequestParams) => create(whole, params));
    if (!event) return this.close(whole);
    let refused: ReturnType<typeof this.refusedField>;
    const { skip, ...texts } = params.errorMessages ?? {};
    const done = await this.send(event, {
      seen: this.seen,
      ...params,
      errorMessages: { ...texts, skip: () => !!refused || (typeof skip === 'function' ? skip() : !!skip) },
      onError: (error) => {
        refused = this.refusedField(error);
        const reason = classOf(error);
        if (reason === 'timeout') this.unanswered = Object.keys(changes) as (keyof T)[];
        else if (reason === 'conflict') this.unanswered = [];
        if (reason !== 'timeout') this.draft.refused();
        // an earlier attempt may have arrived, and its repetition has to be the same
        if (reason === 'no-connection' && !this.unanswered.length) this.draft.notSent();
        // whoever saves again now knows what the colleague did
        const current = outdatedBy(error);
        if (current.length) this.seen = current;
        if (list && current.length) this.goOnWithRest(list, current);
        else if (!stored && update) this.saved.set(current[0] as unknown as Partial<T> & { id: string });
        return onError?.(error);
      },
    });
    if (done) return this.close(done.reply as T);
    // not awaited: the form is no longer being sent
    if (refused) void this.tellRefused(refused);
  }

  private async tellRefused(refused: NonNullable<ReturnType<typeof this.refusedField>>) {
    await this.overlay.showAlert(html`${refused.message}`, { title: 'Not Saved' });
    afterNextRender(() => this.draft.goToFirstError([refused]), { injector: this.injector });
  }

  /** What the server wants its user to write or correct is no failure: the user is led to the field. */
  private refusedField(error: unknown) {
    const { code, data, message = '' } = (error ?? {}) as Partial<ServerError>;
    const key = String(data?.['key']);
    const isShown = code === 400 && this.items().some((item) => isField(item) && item.key === key);
    return isShown ? { kind: 'refused', message, fieldTree: this.draft.tree[key]! } : undefined;
  }

  /** The only field of a form whose rows are records of their own, such as several new diets. */
  private listOfNew() {
    const [field, ...others] = this.form().fields.filter(isField);
    return field?.row && !others.length ? (field.key as keyof T & string) : undefined;
  }

  /** These were saved although the user heard nothing of it. What they have added since is still to be saved. */
  private goOnWithRest(list: keyof T & string, saved: readonly Row[]) {
    const rows = this.draft.record()[list] as Row[];
    const rest = rows.filter(({ id }) => !saved.some((row) => row.id === id));
    if (rest.length) this.draft.set({ [list]: rest } as Partial<T>);
    else this.close(saved as T);
  }

  /** The update, with what its fields were before. */
  private updating({ id, changes, params }: { id: string; changes: Partial<T>; params: RequestParams }): PageEvent {
    const { update, toStored = (values: Partial<T>) => values } = this.form();
    const record = this.draft.record();
    const before = this.draft.was(changes);
    const sent = toStored(changes, record);
    const was: object = toStored(before, { ...record, ...before });
    const event: PageEvent = update!({ id, changes: sent, params });
    // to the server, equal values are no change: a translation must never make them so
    if (!event.changes || (isEqual(was, sent) && !isEqual(before, changes))) return event;
    const known = Object.fromEntries(Object.entries(was).filter(([name]) => name in event.changes!));
    const query = event.params?.query;
    return { ...event, params: { ...event.params, query: { ...query, $was: { ...query?.$was, ...known } } } };
  }

  private paramsWith(request: RequestParams = {}, more: RequestParams): RequestParams {
    const { saving, saved, failed } = this.form();
    const loading = saving && this.say(saving);
    const toast = saved && this.say(saved);
    const failure = failed && this.say(failed);
    return {
      ...(loading && { loading }),
      ...(toast && { toast }),
      // after a timeout it is unknown whether the record was saved
      ...(failure && {
        onError: (error) => classOf(error) !== 'timeout' && this.overlay.showToast('failure', failure),
      }),
      ...request,
      ...more,
      query: { ...request.query, ...more.query },
    };
  }

  private async tellInvalid() {
    const { invalid = { title: 'Form fields invalid' } } = this.form();
    if (typeof invalid === 'string') void this.overlay.showToast('failure', invalid);
    else await this.overlay.showAlert(invalid.message ?? INVALID_FORM_MESSAGE, { title: invalid.title });
    const { steps } = this.form();
    if (steps) this.step.set(stepWithError(steps, this.draft.tree));
    afterNextRender(() => this.draft.goToFirstError(), { injector: this.injector });
  }
}
