/*
 * Converts report configurations between the full tree that the app uses and the compact form that
 * templates are saved in. `flattenReportConfigs` drops usual names, labels and empty parts, and
 * `mergeReportConfigs` puts them back from the current defaults. Both match by id and call
 * themselves for sections, so a saved template follows later changes to the defaults. The two have
 * to stay in step: whatever one leaves out, the other must be able to restore.
 */
import { logger } from '../../../core/logging/logger';
import type { ResidentReportConfig, ResidentReportOption } from './report-configs';

/** A report as templates are saved: only what differs between templates. */
export interface StoredReportConfig {
  id: string;
  /** Only if it differs from the report's own name. */
  name?: string;
  isActive: boolean;
  options?: Record<string, any>;
  subReports?: StoredReportConfig[];
}

const byId = <T extends { id: string }>(items: readonly T[] = []) => new Map(items.map((item) => [item.id, item]));

/** `{ dateRange: {…}, showSimplified: true, types: { hospital: true } }` */
export function flattenReportOptions(options: readonly ResidentReportOption[] = []): Record<string, any> {
  const valueOf = (option: ResidentReportOption) => {
    if (option.type === 'value') return option.value;
    if (option.type === 'checkbox') return option.isChecked;
    // Boxes are checkboxes themselves, so this goes just one level deeper.
    if (option.type === 'checklist') return flattenReportOptions(option.options);
    logger.warn('Invalid option type', { option });
    return undefined;
  };
  const entries = options.map((option) => [option.id, valueOf(option)] as const);
  // Drops undefined but keeps `false`: an unchecked box has to be saved, or merging would bring
  // back its default.
  return Object.fromEntries(entries.filter(([, value]) => value !== undefined));
}

export function flattenReportConfigs(
  configs: readonly ResidentReportConfig[],
  defaults: readonly ResidentReportConfig[],
): StoredReportConfig[] {
  const known = byId(defaults);
  return configs.map((report) => {
    const { id, name, isActive, subReports } = report;
    // Undefined for a report that the defaults no longer have; its name is then saved as it is.
    const usual = known.get(id);
    const options = flattenReportOptions(report.options);
    // The recursion below takes the usual section names from the default, so a report with
    // sections needs a default with sections.
    logger.assert(
      !subReports?.length || usual?.subReports?.length,
      `Subreports should be defined on the default report config named ${usual?.name}, because the config stored in the report has it defined.`,
      { report, defaultConfig: usual },
    );
    return {
      id,
      ...(name !== usual?.name && { name }),
      isActive,
      ...(Object.keys(options).length && { options }),
      ...(subReports?.length && { subReports: flattenReportConfigs(subReports, usual!.subReports!) }),
    };
  });
}

/**
 * The saved reports with everything that was not saved, in their saved order. Reports that were added to the app since
 * come last, switched off. `parent` is the saved report whose sections are merged.
 */
export function mergeReportConfigs(
  stored: readonly StoredReportConfig[] | null | undefined,
  defaults: readonly ResidentReportConfig[] | undefined,
  parent?: StoredReportConfig,
): ResidentReportConfig[] | undefined {
  if (!defaults?.length) {
    logger.warn(
      "No default resident report configs were provided. This could happen if a report was removed from the default configs array, but is still found in saved resident report's configs.",
    );
    return undefined;
  }
  // Switches off the report itself, not its sections: an added `mar` is off, but its
  // `omittedTable` stays on inside.
  const off = (config: ResidentReportConfig) => ({ ...config, isActive: false });
  // With nothing saved, a new template keeps the default flags, whereas the sections of a saved
  // report are all switched off.
  if (!stored?.length) return parent ? defaults.map(off) : [...defaults];

  const known = byId(defaults);
  // Follows the saved list, including ids that the defaults lack. Those keep their flag and fall
  // back to the id as name, but get no options or sections.
  const saved = stored.map((config): ResidentReportConfig => {
    const { id, isActive } = config;
    const usual = known.get(id);
    return {
      id,
      name: config.name ?? usual?.name ?? id,
      isActive,
      ...(usual?.options && { options: usual.options.map((option) => mergeOption(config.options, option)) }),
      ...(usual?.subReports && { subReports: mergeReportConfigs(config.subReports, usual.subReports, config) }),
    };
  });
  const savedIds = new Set(stored.map(({ id }) => id));
  return [...saved, ...defaults.filter(({ id }) => !savedIds.has(id)).map(off)];
}

/**
 * The default decides which options exist, so saved values under other ids are dropped. Null
 * counts as not saved.
 */
function mergeOption(stored: Record<string, any> = {}, option: ResidentReportOption): ResidentReportOption {
  const value = stored[option.id];
  if (option.type === 'value') return { ...option, value: value ?? option.value };
  if (option.type === 'checkbox') return { ...option, isChecked: value ?? option.isChecked };
  if (option.type === 'checklist') {
    // With `{ hospital: false }` saved, `hospital` is unchecked and a box missing from it takes
    // its default. With no saved checklist at all, every box is unchecked.
    const isCheckedIn = (box: { id: string; isChecked: boolean }) => !!value && (value[box.id] ?? box.isChecked);
    return { ...option, options: option.options.map((box) => ({ ...box, isChecked: isCheckedIn(box) })) };
  }
  logger.warn('Invalid option type', { defaultOption: option });
  return option;
}
