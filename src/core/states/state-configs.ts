/** A few words and rules that differ by the state in which a facility is licensed. */
export interface StateConfig {
  /** The record of given medications. */
  mar: { label: StateLabel };
  incidentReporting: {
    /** The report that an incident requires; without a name the state has none here. */
    primaryReport: {
      label: StateLabel;
      formNumber: string;
      /** Without an address it is not sent by e-mail. */
      submission: { email: string; deadline: { days: number; dayType: 'calendar' } };
    };
  };
}

export interface StateLabel {
  name: string;
  abbreviation: string;
}

const report = (name: string, abbreviation: string, formNumber: string, days: number, email = '') => ({
  primaryReport: {
    label: { name, abbreviation },
    formNumber,
    submission: { email, deadline: { days, dayType: 'calendar' as const } },
  },
});
const mar = { label: { name: 'Medication Administration Record', abbreviation: 'MAR' } };

export const STATE_CONFIGS = {
  'US-CA': { mar, incidentReporting: report('Unusual Incident/Injury Report', '', '624', 7) },
  'US-TX': {
    mar,
    // an example: the agency's real address belongs to the installation
    incidentReporting: report('Provider Investigation Report', 'PIR', '3613a', 5, 'incident-intake@example.org'),
  },
  'US-FL': {
    mar: { label: { name: 'Medication Observation Record', abbreviation: 'MOR' } },
    incidentReporting: report('', '', '', 0),
  },
} satisfies Record<string, StateConfig>;

/** Facilities elsewhere, and those that have not told their state, go by California's words. */
export const stateConfigOf = (state: string | null | undefined): StateConfig =>
  Object.entries<StateConfig>(STATE_CONFIGS).find(([id]) => id === state)?.[1] ?? STATE_CONFIGS['US-CA'];

/** A word by its place: `stateLabel(config, 'mar', 'abbreviation')`. An empty word is an answer too. */
export function stateLabel(config: StateConfig, path: string, type: keyof StateLabel = 'name', fallback = ''): string {
  const place = path.split('.').reduce<any>((outer, key) => outer?.[key], config);
  return place?.label?.[type] ?? fallback;
}
