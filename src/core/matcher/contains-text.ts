/** The condition for a search box. What was typed is text, not a pattern: a "(" is a parenthesis. */
export const containsText = (typed: string) => ({
  $regex: typed.replace(/[\\^$.*+?()[\]{}|]/g, '\\$&'),
  $options: 'i',
});
