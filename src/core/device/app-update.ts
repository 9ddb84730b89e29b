export interface AppUpdate {
  type: 'live-update' | 'maintenance' | 'native' | 'no-update';
  /** The new scripts of a live update, and where they are. */
  version?: string;
  url?: string;
  /** What the user is told of the other types. */
  title?: string;
  message?: string;
}

/** Asks the server what this installation of the phone app should do. */
export abstract class AppUpdateServer {
  abstract check(): Promise<AppUpdate>;
}

export interface UpdateAlert {
  title: string;
  message: string;
  /** A handler that answers false keeps the alert open. */
  buttons: { text: string; role?: 'cancel'; handler?: () => unknown }[];
  allowDismiss: boolean;
}

/** Shows alerts for this room, which has no screen of its own. */
export abstract class AppUpdateUi {
  /** Ends when the alert is closed. It closes by a tap outside only with `allowDismiss`. */
  abstract showUpdateAlert(alert: UpdateAlert): Promise<unknown>;
}
