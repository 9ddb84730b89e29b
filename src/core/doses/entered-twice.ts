interface Schedule {
  id?: string | null;
  times?: readonly { time: string }[] | null;
}
type Schedules = readonly Schedule[];

/** The times that one list of schedules has and the earlier one doesn't. */
const addedTo = (before: Schedules, schedules: Schedules) =>
  schedules.flatMap(({ id, times }) => {
    const known = before.find((one) => one.id === id)?.times ?? [];
    return (times ?? [])
      .filter(({ time }) => !known.some((one) => one.time === time))
      .map(({ time }) => ({ id, time }));
  });

/** Two people who both enter the dose at 9 PM, each in a schedule of their own, mean one dose. */
export function isEnteredTwice(before: Schedules, mine: Schedules, theirs: Schedules) {
  const others = addedTo(before, theirs);
  return addedTo(before, mine).some((own) => others.some(({ id, time }) => time === own.time && id !== own.id));
}
