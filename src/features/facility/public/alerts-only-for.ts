import { inject } from '@angular/core';
import { CurrentFacility } from '../../../store/session/current-facility';
import { alertGaps } from '../alerts/alert-gaps';
import { storedAnswers } from '../alerts/alert-setting';
import { ALERTS } from '../alerts/alerts';

/** Finds the alerts that nobody would get once this person has left. Call it in an injection context. */
export function alertsOnlyFor() {
  const { gapOf } = alertGaps();
  const settings = inject(CurrentFacility).settings;
  return (id: string) =>
    ALERTS.filter((row) => {
      const answers = storedAnswers(row, settings()[row.code]);
      return answers.isOn && !gapOf(row, answers) && gapOf(row, answers, id);
    }).map(({ title }) => title);
}
