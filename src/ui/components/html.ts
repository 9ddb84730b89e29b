const ENTITIES: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;', "'": '&#39;' };

export const escapeHtml = (text: string) => text.replace(/[&<>"']/g, (sign) => ENTITIES[sign]!);

/** Builds HTML from texts of records: confirm(html`Delete <b>${room.name}</b>?`). Inserted values are escaped. */
export const html = (parts: TemplateStringsArray, ...values: unknown[]) =>
  String.raw({ raw: parts }, ...values.map((value) => escapeHtml(String(value ?? ''))));
