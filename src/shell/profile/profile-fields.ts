import { computed, inject, signal } from '@angular/core';
import { Store } from '@ngrx/store';
import { keepInput, OngoingRequests } from '../../core/device/unsaved-input';
import { selectUserProfile, UserProfile, UserProfilePageActions } from '../../store/session/user-profile';

type Fields = Pick<UserProfile, 'firstName' | 'middleName' | 'lastName' | 'receivePushNotifications'>;
type Field = keyof Fields;

const REQUIRED = [{ kind: 'required', message: 'Required' }];

/**
 * The user's own fields, each saved separately. A field that is being edited or saved keeps the user's text, whatever
 * the server returns for others in the meantime. All others follow the stored account.
 */
export class ProfileFields {
  private readonly store = inject(Store);
  readonly user = this.store.selectSignal(selectUserProfile);
  private readonly drafts = signal<Partial<Fields>>({});
  /** The last value sent for each field. Changing a name back before the first reply is a change, too. */
  private readonly sent = new Map<Field, { value: unknown }>();
  private readonly saving = new OngoingRequests();
  private readonly told = signal<'' | 'Saving...' | 'Saved' | 'Not saved'>('');
  /** The last change that failed. If only the response was lost, its value arrives later. */
  private readonly failed = signal<{ field: Field; value: unknown } | undefined>(undefined);
  readonly state = computed(() => {
    const failed = this.failed();
    const isStored = !!failed && (this.user()?.[failed.field] || null) === (failed.value || null);
    return this.told() === 'Not saved' && isStored ? 'Saved' : this.told();
  });

  readonly values = computed((): Partial<Fields> => ({ ...this.user(), ...this.drafts() }));

  constructor() {
    keepInput(() => this.typed().length > 0, {
      finish: () => {
        for (const field of this.typed()) this.save(field);
        return this.saving.ended();
      },
    });
  }

  private typed() {
    return Object.keys(this.drafts()) as Field[];
  }

  errorsOf(field: 'firstName' | 'lastName') {
    return this.values()[field]?.trim() ? [] : REQUIRED;
  }

  type<Name extends Field>(field: Name, value: Fields[Name]) {
    this.drafts.update((drafts) => ({ ...drafts, [field]: value }));
  }

  /** Returns whether there was anything to save. */
  save(field: Field) {
    const typed = this.values()[field];
    const sending = { value: typeof typed === 'string' ? typed.trim() : typed };
    if ((field === 'firstName' || field === 'lastName') && !sending.value) return false;
    const last = this.sent.get(field) ?? { value: this.user()![field] };
    if ((sending.value || null) === (last.value || null)) {
      if (!this.sent.has(field)) this.follow(field);
      return false;
    }
    this.sent.set(field, sending);
    this.told.set('Saving...');
    const ended = this.saving.begin();
    const params = {
      errorMessages: { title: 'Your change was not saved' },
      onSuccess: () => this.told.set('Saved'),
      onError: () => {
        this.failed.set({ field, value: sending.value });
        this.told.set('Not saved');
      },
      onComplete: async () => {
        // after a lost reply, only the server knows what is stored
        if (this.state() === 'Not saved') await this.refresh();
        if (this.sent.get(field) === sending) {
          this.sent.delete(field);
          if (this.values()[field] === typed) this.follow(field);
        }
        ended();
      },
    };
    const changes = { [field]: sending.value };
    this.store.dispatch(UserProfilePageActions.updateUser({ id: this.user()!.id, changes, params }));
    return true;
  }

  private refresh() {
    return new Promise<void>((resolve) => {
      const params = { errorMessages: { skip: true }, onComplete: resolve };
      this.store.dispatch(UserProfilePageActions.getUser({ id: this.user()!.id, params }));
    });
  }

  /** Shows the stored value again, for example after a failure. */
  private follow(field: Field) {
    this.drafts.update((drafts) => {
      const others = { ...drafts };
      delete others[field];
      return others;
    });
  }
}
