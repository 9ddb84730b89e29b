/*
 * Checks which words a state's config yields for a dotted path. An empty text counts as an answer,
 * so the fallback "Report" appears only where the path leads nowhere, as with `secondReport`.
 */
import { stateConfigOf, stateLabel } from './state-configs';

describe('words of a state', () => {
  it.each([
    ['US-FL', 'mar', 'abbreviation', 'MOR'],
    ['US-TX', 'mar', 'abbreviation', 'MAR'],
    ['US-NY', 'mar', 'name', 'Medication Administration Record'],
    [null, 'incidentReporting.primaryReport', 'name', 'Unusual Incident/Injury Report'],
    ['US-CA', 'incidentReporting.primaryReport', 'abbreviation', ''],
    ['US-CA', 'incidentReporting.secondReport', 'abbreviation', 'Report'],
  ] as const)('%s calls %s (%s) "%s"', (state, path, type, word) => {
    expect(stateLabel(stateConfigOf(state), path, type, 'Report')).toBe(word);
  });
});
