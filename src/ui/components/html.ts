const ENTITIES: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;', "'": '&#39;' };

export const escapeHtml = (text: string) => text.replace(/[&<>"']/g, (sign) => ENTITIES[sign]!);

/**
 * A text as HTML whose lines can also break after a slash, but not within a time or a strength. Browsers would rather
 * split the words of "Hydrocodone/Acetaminophen".
 */
export const breakable = (text: string | null | undefined) =>
  escapeHtml(text ?? '')
    .replaceAll('/', '/<wbr>')
    .replace(/(\d) (?=([ap]m|mc?g|g|ml)\b)/gi, '$1&nbsp;');

/** Builds HTML from texts of records: confirm(html`Delete <b>${room.name}</b>?`). Inserted values are escaped. */
export const html = (parts: TemplateStringsArray, ...values: unknown[]) =>
  String.raw({ raw: parts }, ...values.map((value) => escapeHtml(String(value ?? ''))));
