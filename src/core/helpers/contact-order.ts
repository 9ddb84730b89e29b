interface Reachable {
  readonly isPrimary?: boolean | null;
  readonly isEmergency?: boolean | null;
}

const place = ({ isPrimary, isEmergency }: Reachable) => (isPrimary ? 0 : isEmergency ? 1 : 2);

/** The primary contact first, then those for emergencies: at night, the first one is called. Others keep their order. */
export const byUrgency = (a: Reachable, b: Reachable) => place(a) - place(b);
