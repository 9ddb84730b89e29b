/*
 * Finds the alerts that depend on a single recipient by looking for gaps twice, once with
 * everybody and once without the given id.
 */
import { inject } from '@angular/core';
import { CurrentFacility } from '../../../store/session/current-facility';
import { html } from '../../../ui/components/html';
import { alertGaps } from '../alerts/alert-gaps';
import { storedAnswers } from '../alerts/alert-setting';
import { ALERTS } from '../alerts/alerts';

/** Says which alerts nobody would get without this person or role. Call it in an injection context. */
export function alertsOnlyFor(options?: Parameters<typeof alertGaps>[0]) {
  const { gapOf } = alertGaps(options);
  const settings = inject(CurrentFacility).settings;
  // The settings are read on each call, so the returned function can be kept and still answers
  // from the current ones.
  return (id: string) => {
    const found = ALERTS.filter((row) => {
      const answers = storedAnswers(row, settings()[row.code]);
      // An alert that is off, or already has a gap, does not count: removing this recipient would
      // change nothing.
      return answers.isOn && !gapOf(row, answers) && gapOf(row, answers, id);
    });
    const titles = found.map(({ title }) => title).join(', ');
    // If nothing was found, the empty string is returned instead of a message.
    return titles && html`<p><b>Nobody else gets: ${titles}.</b> Choose other recipients in the settings.</p>`;
  };
}
