/** These clear the store for another facility or another user. Replies to earlier requests are dropped. */
export const resetActions = ['[App] Clear Store', '[App] Clear All Non User State'];
