/** Terms and rules that depend on the state in which a facility is licensed. */
export interface StateConfig {
  /** The state's name for the medication administration record. */
  mar: { label: StateLabel };
  incidentReporting: {
    /** The report that an incident requires. Without a name, the state has no report here. */
    primaryReport: {
      label: StateLabel;
      formNumber: string;
      /** Without an email address, the report is not sent by email. */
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
    // an example: each installation sets the agency's real email address
    incidentReporting: report('Provider Investigation Report', 'PIR', '3613a', 5, 'incident-intake@example.org'),
  },
  'US-FL': {
    mar: { label: { name: 'Medication Observation Record', abbreviation: 'MOR' } },
    incidentReporting: report('', '', '', 0),
  },
} satisfies Record<string, StateConfig>;

/** Facilities in other states, or without a state, use California's terms. */
export const stateConfigOf = (state: string | null | undefined): StateConfig =>
  Object.entries<StateConfig>(STATE_CONFIGS).find(([id]) => id === state)?.[1] ?? STATE_CONFIGS['US-CA'];

/** A term by its path: `stateLabel(config, 'mar', 'abbreviation')`. An empty text is a valid result. */
export function stateLabel(config: StateConfig, path: string, type: keyof StateLabel = 'name', fallback = ''): string {
  const place = path.split('.').reduce<any>((outer, key) => outer?.[key], config);
  return place?.label?.[type] ?? fallback;
}
