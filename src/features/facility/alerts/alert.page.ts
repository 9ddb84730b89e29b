/*
 * Builds the form of a single alert from its kind and saves it through an `AutoSave`. The kind
 * picks the questions in `ASKED`, the switch is put in front of them, and `settingsForm` joins
 * them with the alert's stored parts and the store action. This happens in `ngOnInit`, because the
 * alert arrives as an input. Permission to update settings decides whether the saver is locked.
 */
import { Component, computed, inject, Injector, input, OnInit, runInInjectionContext } from '@angular/core';
import { FormField } from '@angular/forms/signals';
import { MatSlideToggle } from '@angular/material/slide-toggle';
import { settingLimits } from '../../../core/lookups/setting-limits';
import { NotificationSettingDetailPageActions } from '../../../store/facility/facility-pages';
import { CurrentFacility } from '../../../store/session/current-facility';
import { PermissionService } from '../../../store/session/permission.service';
import { VrmLoadState } from '../../../ui/components/load-state';
import { VrmPage } from '../../../ui/components/page';
import { VrmNumberInput } from '../../../ui/controls/number-input';
import { AutoSave } from '../../../ui/forms/auto-save';
import { checkbox, custom, fields, FieldsOf, number } from '../../../ui/forms/fields';
import { VrmExpander } from '../../../ui/lists/expander';
import { FacilityDateTimePipe } from '../../../ui/pipes/date-pipes';
import { VrmCalloutComponent } from '../../../ui/states/callout';
import { VrmSaveState } from '../settings/save-state';
import { settingsForm } from '../settings/setting-saver';
import { alertGaps } from './alert-gaps';
import { VrmAlertRecipients } from './alert-recipients';
import { AlertAnswers, alertParts } from './alert-setting';
import { isTooLate, VrmAlertSteps } from './alert-steps';
import { AlertKind, AlertRow } from './alerts';

/**
 * Keyed by `AlertKind`, so a new kind doesn't compile until its questions are given here. For
 * steps, a single one beyond the limit is enough for the message to apply to the whole list, and
 * otherwise the rule yields false. Days and minutes must be whole numbers from 1 up to their
 * limit, so 0 is refused for a reminder, although the check for steps lets it pass.
 */
const ASKED: Readonly<Record<AlertKind, FieldsOf<AlertAnswers>>> = {
  steps: { rules: custom('Alert Escalation Rules', { rule: (rules) => rules.some(isTooLate) && 'Too many minutes' }) },
  recipients: { recipients: custom('Recipients') },
  days: {
    recipients: custom('Recipients'),
    days: number('Days', { min: 1, max: settingLimits.days.max, integer: true }),
  },
  reminder: {
    recipients: custom('Recipients'),
    minutes: number('Time', { min: 1, max: settingLimits.minutes.max, integer: true, unit: 'Minutes' }),
  },
};

/** Whether an alert or reminder is sent, to whom and when. Every change is saved by itself. */
@Component({
  selector: 'vrm-notification-setting-detail-page',
  imports: [
    FacilityDateTimePipe,
    FormField,
    MatSlideToggle,
    VrmAlertRecipients,
    VrmAlertSteps,
    VrmCalloutComponent,
    VrmExpander,
    VrmLoadState,
    VrmNumberInput,
    VrmPage,
    VrmSaveState,
  ],
  host: { class: 'ion-page' },
  templateUrl: './alert.page.html',
  styles: `
    .part {
      display: grid;
      gap: var(--vrm-3);
      padding: var(--vrm-4);
    }
    .part vrm-number-input {
      max-width: 200px;
    }
    vrm-save-state {
      min-height: 20px;
    }
    .explanation {
      padding: var(--vrm-4);
    }
  `,
})
export default class VrmAlertPage implements OnInit {
  /**
   * Read once in `ngOnInit` to build the form. A different row given to the same instance changes
   * `enabledOn`, but not the questions.
   */
  readonly alert = input.required<AlertRow>();

  private readonly authorization = inject(PermissionService);
  private readonly facility = inject(CurrentFacility);
  private readonly injector = inject(Injector);
  /**
   * Assigned in `ngOnInit` and therefore undefined while the constructor and the field
   * initializers run. Nothing there may use it.
   */
  protected saver!: AutoSave<AlertAnswers>;
  protected readonly gaps = alertGaps();
  protected readonly loader = this.gaps.loader;
  /**
   * A function and not a value: the permission is asked for at each call, so the saver doesn't
   * keep the answer from when the page was created.
   */
  protected readonly locked = () => !this.authorization.hasPermission('facility.settings.update');
  /**
   * Follows the current facility. While there is no record, the id in the path reads "undefined".
   */
  protected readonly back = computed(() => `/facilities/${this.facility.record()?.id}/settings/notifications`);
  /**
   * Looks the setting up by the alert's code and is undefined for an alert that has no stored
   * setting yet.
   */
  protected readonly enabledOn = computed(
    (): string | undefined => this.facility.settings()[this.alert().code]?.enabledOn,
  );

  /**
   * A required input can't be read before this hook, so the form can't be a field initializer.
   * Angular runs the hook outside an injection context, and the stored injector restores one for
   * the helpers called inside.
   */
  ngOnInit() {
    runInInjectionContext(this.injector, () => {
      // Each kind gets the switch first, followed by its own questions. For 'days' that makes
      // `isOn`, `recipients` and `days`.
      const asked = { isOn: checkbox<AlertAnswers>('Turned On'), ...ASKED[this.alert().kind] };
      const event = NotificationSettingDetailPageActions.updateFacilitySetting;
      const { form, record } = settingsForm(fields<AlertAnswers>(asked), alertParts(this.alert()), event);
      // `locked` is handed over uncalled, so that the saver can ask again later.
      this.saver = new AutoSave(() => form, record, { locked: this.locked, pause: () => 300 });
    });
  }
}
