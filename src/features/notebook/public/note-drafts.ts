import {
  computed,
  effect,
  inject,
  Injectable,
  Injector,
  linkedSignal,
  runInInjectionContext,
  signal,
} from '@angular/core';
import { type Action, Store } from '@ngrx/store';
import { UnsavedInput } from '../../../core/device/unsaved-input';
import { fullName } from '../../../core/helpers/person-names';
import { isUnsure, now, nowText } from '../../../core/time/clock';
import type { ShiftNote } from '../../../data/entities/records';
import type { RequestParams } from '../../../data/requests/requests';
import { classOf } from '../../../data/server/service';
import { ResidentsSelectors } from '../../../store/residents/residents';
import { CurrentFacility } from '../../../store/session/current-facility';
import { PermissionService } from '../../../store/session/permission.service';
import { Draft } from '../../../ui/forms/draft';
import { dateTime, fields, staffMember } from '../../../ui/forms/fields';
import { sender } from '../../../ui/forms/send';

/** Milliseconds after which the same words are another note: "Checked, asleep" is written every two hours. */
const SAME_NOTE = 10 * 60_000;

type When = Pick<ShiftNote, 'recordAt' | 'recordedBy'>;
/** The page event that saves a note. */
export type CreateNote = (event: { shiftNote: Partial<ShiftNote>; params: RequestParams }) => Action;

interface Unsaved {
  notes: string;
  recordedBy: string;
  /** Only a chosen one: the server sets the others. */
  recordAt?: string | undefined;
  writtenAt: string;
  attempts: Attempts;
}

interface Attempts {
  /** The same for all of them, so that the note is saved once. */
  send: ReturnType<typeof sender>;
  lastAt: number;
  mayHaveArrived: boolean;
}

/**
 * What the user is writing about a resident or the facility: the note in the field with its time and author, and earlier
 * ones that the server doesn't have yet. They are saved in order.
 */
export class NoteDraft {
  private readonly injector = inject(Injector);
  private readonly me = inject(CurrentFacility).me;
  private readonly permissions = inject(PermissionService);

  readonly text = signal('');
  /** Whether time and author are in sight. Only then can they be other than now and the user. */
  readonly isOpen = signal(false);
  readonly items = fields<When>({
    recordAt: dateTime('', { now: true, required: true, latest: nowText }),
    recordedBy: staffMember('Recorded By', {
      required: true,
      fixedValue: ({ recordedBy }) =>
        this.permissions.hasPermission('facilityUser.general.overrideRecordedBy') ? undefined : recordedBy,
    }),
  });
  readonly when = new Draft<When>(
    this.items,
    computed((): Partial<When> => ({ recordedBy: this.me() })),
  );
  readonly unsaved = signal<readonly Unsaved[]>([]);
  readonly hasFailed = signal(false);
  readonly isEmpty = computed(() => !this.text().trim() && !this.unsaved().length);
  saving?: Promise<void>;
  /** Of the note in the field, if it could not be saved and was put back there. */
  private earlier?: Attempts;

  constructor(readonly residentId: string | null) {}

  write(text: string) {
    this.text.set(text);
    if (text.trim() || !this.earlier) return;
    // whoever empties the field has given up that note: the same words later are another one
    this.earlier = undefined;
    if (this.isOpen()) this.toggle();
  }

  toggle() {
    this.when.reset('recordAt', 'recordedBy');
    this.isOpen.update((isOpen) => !isOpen);
  }

  /** Takes the note out of the field, which is free for the next one. */
  async finish(create: CreateNote) {
    const { recordAt, recordedBy } = this.when.record();
    const isChosen = this.isOpen() && !this.when.untouchedTimes().length;
    const note = { notes: this.text().trim(), recordedBy, ...(isChosen && { recordAt }), writtenAt: nowText() };
    const send = runInInjectionContext(this.injector, () => sender({ ofForm: true }));
    const isSame = this.earlier && now() - this.earlier.lastAt < SAME_NOTE;
    const attempts = isSame ? this.earlier! : { send, lastAt: 0, mayHaveArrived: false };
    this.earlier = undefined;
    this.unsaved.update((all) => [...all, { ...note, attempts }]);
    this.text.set('');
    this.isOpen.set(false);
    this.when.reset('recordAt', 'recordedBy');
    await this.save(create);
  }

  save(create: CreateNote) {
    return (this.saving ??= this.saveAll(create).finally(() => (this.saving = undefined)));
  }

  private async saveAll(create: CreateNote) {
    this.hasFailed.set(false);
    for (let note = this.unsaved()[0]; note && !this.hasFailed(); note = this.unsaved()[0]) {
      const { notes, recordedBy, recordAt, attempts } = note;
      attempts.lastAt = now();
      const shiftNote = { residentId: this.residentId, notes, recordedBy, ...(recordAt && { recordAt }) };
      const left = await attempts.send((params) => create({ shiftNote, params }), {
        onError: (error) => this.unsaved.update(([, ...others]) => [afterFailure(note!, error), ...others]),
      });
      if (left) this.unsaved.update(([, ...others]) => others);
      else this.hasFailed.set(true);
    }
    if (this.hasFailed() && this.unsaved().length === 1 && !this.text().trim()) this.takeBack(this.unsaved()[0]!);
  }

  /** Puts a note that could not be saved back into the field, where it can be changed before the next attempt. */
  private takeBack({ notes, recordAt, recordedBy, attempts }: Unsaved) {
    this.earlier = attempts;
    this.text.set(notes);
    this.unsaved.set([]);
    if (!recordAt && recordedBy === this.me()) return;
    this.isOpen.set(true);
    this.when.set({ recordedBy, ...(recordAt && { recordAt }) });
  }
}

/** What was written without a connection keeps its time, however late it is saved. */
function afterFailure({ attempts, ...note }: Unsaved, error: unknown): Unsaved {
  const reason = classOf(error);
  const mayHaveArrived = reason === 'timeout' || (attempts.mayHaveArrived && reason !== 'conflict');
  const isKnown = reason === 'no-connection' && !mayHaveArrived && !isUnsure();
  const recordAt = note.recordAt ?? (isKnown ? note.writtenAt : undefined);
  return { ...note, recordAt, attempts: { ...attempts, mayHaveArrived } };
}

/** Keeps unfinished notes while the user is on other pages, until the session ends or the app is closed. */
@Injectable({ providedIn: 'root' })
export class NoteDrafts {
  private readonly injector = inject(Injector);
  private readonly all = linkedSignal<string, ReadonlyMap<string | null, NoteDraft>>({
    source: inject(CurrentFacility).me,
    computation: () => new Map(),
  });

  constructor() {
    const begun = computed(() => [...this.all().values()].filter((draft) => !draft.isEmpty()));
    const residents = inject(Store).selectSignal(ResidentsSelectors.selectEntities);
    const nameOf = ({ residentId }: NoteDraft) =>
      residentId ? fullName(residents()[residentId]) || 'a resident' : 'the facility';
    // whoever has logged out has agreed to lose them, also if the same user comes back
    effect(() => void begun());
    inject(UnsavedInput).add({
      holds: () => begun().length > 0,
      name: () => `the notes about ${begun().map(nameOf).join(' and ')}`,
      finish: () => Promise.all(begun().map(({ saving }) => saving)),
      endsWithPage: () => false,
    });
  }

  /** The unfinished note about a resident, or about the facility. */
  of(residentId: string | null) {
    const draft = this.all().get(residentId) ?? runInInjectionContext(this.injector, () => new NoteDraft(residentId));
    this.all.update((all) => new Map(all).set(residentId, draft));
    // a time that was chosen without a note is forgotten
    if (draft.isEmpty() && draft.isOpen()) draft.toggle();
    return draft;
  }
}
