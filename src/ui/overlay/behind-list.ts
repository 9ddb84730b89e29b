/** Behind an open menu or list of options. It stays for a moment when the list has closed, but then takes no taps any more. */
export const BEHIND_LIST = '.cdk-overlay-backdrop:not([style*="pointer-events: none"])';
