const ENTITIES: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;', "'": '&#39;' };

export const escapeHtml = (text: string) => text.replace(/[&<>"']/g, (sign) => ENTITIES[sign]!);

/**
 * Writes HTML around the texts of records: confirm(html`Delete <b>${room.name}</b>?`). What is put in stays text,
 * whatever it contains.
 */
export const html = (parts: TemplateStringsArray, ...values: unknown[]) =>
  String.raw({ raw: parts }, ...values.map((value) => escapeHtml(String(value ?? ''))));
