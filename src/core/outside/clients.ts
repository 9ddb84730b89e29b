/* What the app asks of outside services. Each is loaded on its own, and only with its key in the settings. */

export type Properties = Record<string, unknown>;

export interface AnalyticsClient {
  identify(id: string): void;
  registerSuperProperties(properties: Properties): void;
  track(eventName: string, properties: Properties): void;
  reset(): void;
}

export interface ReportedUser {
  id: string;
}

export interface ReportedPlace {
  facilityId: string;
  orgId: string;
}

export interface ErrorReportClient {
  capture(error: unknown): void;
  /** Call it without arguments when the user signs out. */
  identify(user?: ReportedUser, place?: ReportedPlace): void;
}
