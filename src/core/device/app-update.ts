export interface AppUpdate {
  type: 'live-update' | 'maintenance' | 'native' | 'no-update';
  /** For a live update: the version of the new scripts and their URL. */
  version?: string;
  url?: string;
  /** For all other types: the text of the alert. */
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
  /** The alert stays open if the handler returns false. */
  buttons: { text: string; role?: 'cancel'; handler?: () => unknown }[];
  allowDismiss: boolean;
}

/** Shows the alerts. This layer has no screens of its own, so the shell provides them. */
export abstract class AppUpdateUi {
  /** Resolves when the alert is closed. A tap outside closes it only with `allowDismiss`. */
  abstract showUpdateAlert(alert: UpdateAlert): Promise<unknown>;

  /** Lets nobody go on, but keeps the page as it is. Returns a function that ends it. */
  abstract block(title: string, message: string): () => void;

  /** Tells something without covering the page. */
  abstract announce(message: string): Promise<unknown>;

  /** Restarts the app, but asks first if something is unsaved. */
  abstract reload(): Promise<unknown>;
}
