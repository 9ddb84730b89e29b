/** "LIC 601: Physician's Report" */
export function documentName(document: { code?: string | null; name?: string | null } | null | undefined) {
  if (!document) return 'No document';
  // A missing or empty code leaves the name alone, and an empty name becomes "Untitled Document".
  return [document.code && `${document.code}:`, document.name || 'Untitled Document'].filter(Boolean).join(' ');
}
