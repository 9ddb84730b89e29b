interface Schedule {
  dtstart: string;
  until?: string | null;
  isActive: boolean;
}

/** One version of a prescription, with its schedules. */
export interface Version<S extends Schedule = Schedule> {
  version: number;
  isPrn: boolean;
  createdAt: string;
  schedules: readonly S[];
}

/** The order of versions. Imported ones may have the same number: then the one that was entered later counts. */
export const compareVersions = (
  one: Pick<Version, 'version' | 'createdAt'>,
  other: Pick<Version, 'version' | 'createdAt'>,
) => one.version - other.version || Number(one.createdAt > other.createdAt) - Number(one.createdAt < other.createdAt);

/** The part of a period in which a version applies: from its start until the next one starts. */
export interface InForce<V> {
  version: V;
  from: number;
  until: number;
}

/** A later version applies from its first schedule on. One that is taken as needed has none and applies at once. */
const startOf = (version: Version) => firstDoseOf(version) ?? Date.parse(version.createdAt);

/** The schedules that say when a version is due. One that is taken as needed has none. */
export const schedulesOf = <S extends Schedule>({ isPrn, schedules }: Version<S>) =>
  isPrn ? [] : schedules.filter(({ isActive }) => isActive);

/** When the schedules of a version begin. `undefined` without any. */
export function firstDoseOf(version: Version) {
  const starts = schedulesOf(version)
    .map(({ dtstart }) => Date.parse(dtstart))
    .filter(Number.isFinite);
  return starts.length ? Math.min(...starts) : undefined;
}

/**
 * The versions of one prescription that are in force during a period, the earliest first. The newest may be planned for
 * later: until then, the one before it applies. A version that another one replaced before its start is left out.
 */
export function versionsInForce<V extends Version>(versions: readonly V[], from = -Infinity, until = Infinity) {
  const found: InForce<V>[] = [];
  const newestFirst = [...versions].sort((a, b) => compareVersions(b, a));
  for (const [index, version] of newestFirst.entries()) {
    const end = found[0]?.from ?? Infinity;
    const start = index === newestFirst.length - 1 ? -Infinity : startOf(version);
    if (start < end) found.unshift({ version, from: start, until: end });
  }
  return found.filter((one) => one.from <= until && one.until > from);
}

/** The version that applies at a moment. */
export const versionAt = <V extends Version>(versions: readonly V[], moment: string | number) => {
  const at = typeof moment === 'string' ? Date.parse(moment) : moment;
  return versionsInForce(versions, at, at)[0]?.version;
};

/**
 * The version that an as-needed dose of this moment is given by. The first doses are often given before somebody enters
 * the prescription. `undefined` if it is no longer taken as needed by then.
 */
export function asNeededAt<V extends Version>(versions: readonly V[], moment: string | number) {
  const [inForce, ...later] = versionsInForce(versions, +new Date(moment));
  return inForce?.version.isPrn ? inForce.version : later.find(({ version }) => version.isPrn)?.version;
}

/** When the first of these versions was entered, or begins, if it was entered for an earlier time. */
export const begunAt = (versions: readonly Version[]) =>
  Math.min(...versions.flatMap((version) => [Date.parse(version.createdAt), firstDoseOf(version) ?? []].flat()));
