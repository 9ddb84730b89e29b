import { computed, inject, Injectable } from '@angular/core';
import { Store } from '@ngrx/store';
import type { Action } from '@ngrx/store';
import type { RequestParams } from '../../../data/requests/requests';
import { UserSelectors } from '../../../data/session/user.state';
import { CurrentFacility } from '../../../store/session/current-facility';
import type { AutoSaveForm } from '../../../ui/forms/auto-save';
import type { Items } from '../../../ui/forms/fields';

/** What one field shows of a facility setting, and how its answer changes that setting. */
export interface SettingPart<Answer = any> {
  code: string;
  read(value: any): Answer | null | undefined;
  /** The whole new value. */
  write(answer: Answer, value: any): object;
}

type SettingEvent = (change: { id: null; changes: { jsonValue: unknown }; params?: RequestParams }) => Action;

/**
 * Saves facility settings. A setting holds several answers. Each goes out with the whole value and what that was before, so
 * that the server changes only this answer. The value before is the one sent last, or else the stored one.
 */
@Injectable({ providedIn: 'root' })
export class SettingSaver {
  private readonly settings = inject(CurrentFacility).settings;
  private readonly facilityId = inject(Store).selectSignal(UserSelectors.selectFacilityId);
  /** Values on their way to the server. */
  private readonly sent = new Map<string, object>();

  change(code: string, write: (value: any) => object, params: RequestParams) {
    const key = `${this.facilityId()} ${code}`;
    const was = this.sent.get(key) ?? this.settings()[code] ?? {};
    const jsonValue = write(was);
    this.sent.set(key, jsonValue);
    const onComplete = () => {
      if (this.sent.get(key) === jsonValue) this.sent.delete(key);
      return params.onComplete?.();
    };
    return {
      id: null,
      changes: { jsonValue },
      params: { ...params, query: { code, $was: { jsonValue: was } }, onComplete },
    };
  }
}

type Parts<T> = { readonly [Name in keyof T]-?: SettingPart<NonNullable<T[Name]>> };

/** Fields that show and save parts of settings, for `AutoSave`. Call it in an injection context. */
export function settingsForm<T extends object>(fields: Items<T>, parts: Parts<T>, event: SettingEvent) {
  const saver = inject(SettingSaver);
  const { settings } = inject(CurrentFacility);
  const all = Object.entries(parts) as [keyof T, SettingPart][];
  const form: AutoSaveForm<T> = {
    fields,
    save(changes, params) {
      const [name, answer] = Object.entries(changes)[0]!;
      const { code, write } = parts[name as keyof T];
      return event(saver.change(code, (value) => write(answer as never, value), params));
    },
  };
  const record = computed(
    () => Object.fromEntries(all.map(([name, { code, read }]) => [name, read(settings()[code])])) as Partial<T>,
  );
  return { form, record };
}
