/** However a group was typed in, it begins with one capital: "day program" and "DAY program" read "Day program". */
export const groupTitle = (name: string) =>
  name.replace(/\S+/, (word) => word.toLowerCase().replace(/(^|['’-])\p{L}/gu, (start) => start.toUpperCase()));
