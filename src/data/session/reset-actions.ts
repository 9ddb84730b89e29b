/** After these the store starts anew, for another facility or another user; what is still on its way is dropped. */
export const resetActions = ['[App] Clear Store', '[App] Clear All Non User State'];
