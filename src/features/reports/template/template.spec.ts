/*
 * Checks that report templates survive being created, saved and reopened. The first two tests go
 * through `ResidentReportVM`, from stored configs to the view model and back, while the last calls
 * the flatten and merge functions directly. The expectations rely on the real lookups and state
 * configurations, so changing those can break them.
 */
import { stateConfigOf } from '../../../core/states/state-configs';
import { FacilityTime } from '../../../core/time/facility-time';
import { defaultResidentReportConfigs } from './report-configs';
import { ResidentReportVM } from './resident-report-vm';
import { flattenReportConfigs, mergeReportConfigs, StoredReportConfig } from './stored-configs';

const ft = new FacilityTime('America/Los_Angeles');
const stateConfig = stateConfigOf('US-FL');
/**
 * Without configs, `residentReport` is left out entirely, which makes a new template. The cast
 * allows a record that has nothing but configs.
 */
const vmOf = (configs?: StoredReportConfig[]) =>
  new ResidentReportVM({ ...(configs && { residentReport: { configs } as never }), ft, stateConfig });

describe('report templates', () => {
  it('a new one has the facesheet on, and the sections that print by default', () => {
    const { configs, configsById } = vmOf();
    // The defaults are built without a state here, which is fine because the state changes a name,
    // not the ids.
    expect(configs.map(({ id }) => id)).toEqual(defaultResidentReportConfigs().map(({ id }) => id));
    expect(configs.filter(({ isActive }) => isActive).map(({ id }) => id)).toEqual(['facesheet']);
    expect(configsById['mar']!.name).toBe('MOR Report');
    // The section is on although its report is off; the two flags are independent.
    expect(configsById['mar']!.activeSubReports.map(({ id }) => id)).toEqual(['omittedTable']);
  });

  it('is reopened as it was saved, on another day and after the app has changed', () => {
    const custom = { type: 'custom', preset: 'past30Days', year: 2026, startDate: '2026-01-05', endDate: '2026-02-01' };
    const stored: StoredReportConfig[] = [
      { id: 'prn', isActive: true, options: { dateRange: custom } },
      {
        id: 'events',
        isActive: true,
        subReports: [{ id: 'medicalEvents', isActive: true, options: { types: { hospital: false } } }],
      },
      { id: 'removed', isActive: false },
    ];
    const opened = vmOf(stored);
    // The three saved reports keep their order, even the one with an unknown id, and the first
    // default that was not saved follows.
    expect(opened.configs.slice(0, 4).map(({ id }) => id)).toEqual(['prn', 'events', 'removed', 'facesheet']);
    // On in a new template, but off when it is added to a saved one.
    expect(opened.configsById['facesheet']!.isActive).toBe(false);
    const events = opened.configsById['events']!.subReportsById!;
    expect(events['appointments']!.isActive).toBe(false);
    expect(events['medicalEvents']!.getOptionValue('types.hospital')).toBe(false);
    // Not in the saved checklist, so it takes the default, which is checked.
    expect(events['medicalEvents']!.getOptionValue('types.accident')).toBe(true);

    // The JSON round trip leaves plain data, as storage would, with dates as text.
    const saved = JSON.parse(JSON.stringify(opened.getConfigsForValue()));
    const again = vmOf(saved);
    // Compared with the first save rather than with `stored`, because opening adds the missing
    // reports and gives `removed` its id as a name.
    expect(JSON.parse(JSON.stringify(again.getConfigsForValue()))).toEqual(saved);
    // A custom range keeps its own days, whatever the day of the test.
    expect(again.configsById['prn']!.dateRange!.startDate.toISODate()).toBe('2026-01-05');
    expect(again.configsById['prn']!.dateRange!.endDate.toISODate()).toBe('2026-02-01');
  });

  it('saves a name only where it is not the usual one, and a checklist that is not saved is unchecked', () => {
    const defaults = defaultResidentReportConfigs();
    const [first] = flattenReportConfigs([{ ...defaults[0]!, name: 'Cover' }], defaults);
    expect(first!.name).toBe('Cover');
    expect(flattenReportConfigs(defaults, defaults)[0]).not.toHaveProperty('name');
    const logs = mergeReportConfigs(
      [{ id: 'logs', isActive: true, subReports: [{ id: 'activity', isActive: true }] }],
      defaults,
    )!;
    const [types] = logs[0]!.subReports![0]!.options!;
    // Arrays have to match in length as well, so this also expects exactly two activity types.
    expect(types).toMatchObject({ options: [{ isChecked: false }, { isChecked: false }] });
  });
});
