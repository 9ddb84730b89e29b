/** Capitalizes only the first letter: "day program" and "DAY PROGRAM" become "Day program". */
export const groupTitle = (name: string) =>
  name.replace(/\S+/, (word) => word.toLowerCase().replace(/(^|['’-])\p{L}/gu, (start) => start.toUpperCase()));
