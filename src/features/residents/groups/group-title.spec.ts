/*
 * Checks that only the first word is recased: TABLE stays, while o'neil-house gets two capitals.
 */
import { groupTitle } from './group-title';

it.each([
  ['day program', 'Day program'],
  ['DAY Program', 'Day Program'],
  ["o'neil-house TABLE", "O'Neil-House TABLE"],
  ['2nd floor', '2nd floor'],
  ['élan', 'Élan'],
])('%s reads %s', (name, title) => expect(groupTitle(name)).toBe(title));
