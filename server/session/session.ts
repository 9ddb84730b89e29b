/** The signed-in user of a connection, and the facility. */
export interface Session {
  /** Stays the same in another facility and after a lost connection. It begins with the time of signing in. */
  id?: string;
  userId: string | null;
  orgId: string | null;
  facilityId: string | null;
  /** The user as a member of this facility, as in `createdBy` and `recordedBy`. */
  facilityUserId: string | null;
  /** All facilities that the user may switch to. */
  facilityIds: readonly string[];
  rights: ReadonlySet<string>;
  isOwner?: boolean;
  /** Where the user has to be, if all their roles are limited to the premises. */
  fence?: { point: { latitude: number; longitude: number }; radius: number };
  /** URL of the server as this client knows it, for the URLs of files. */
  serverUrl?: string;
  /** The server's own work: needs no permission, and without a facility it can access all. */
  isServer?: true;
  /** Copies what was stored earlier, maybe under other rules. */
  isCopying?: true;
}

/** Whether a record may be written as it is. All others have to be what a form would accept. */
export const mayKeepAll = ({ isServer, isCopying }: Session) => !!isServer || !!isCopying;
