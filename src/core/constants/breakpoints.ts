/** Window widths at which the layout changes, narrowest first. */
export const BREAKPOINT_QUERIES = {
  sm: '(min-width: 576px)',
  md: '(min-width: 768px)',
  lg: '(min-width: 992px)',
  xl: '(min-width: 1200px)',
};
export type BreakpointName = keyof typeof BREAKPOINT_QUERIES;
export const BREAKPOINT_NAMES = Object.keys(BREAKPOINT_QUERIES) as BreakpointName[];
