/*
 * Supplies the residents of a facility as plain data, without creating records. The main facility
 * starts with a handwritten list that covers special cases and is filled up with generated people,
 * while another facility has generated people only. Generated values depend on nothing but an
 * index and the rooms, so each run gives the same people, and the index also selects the portrait.
 */
import type { Fields } from '../records/relations.ts';
import { cycle } from './demo-facility.ts';
import { anyLook, type Look } from './portraits.ts';

/** A demo resident: `name` is first, middle and last name, `look` describes the portrait. */
export interface Person {
  /**
   * Three places even without a middle name, so the last name stays at index 2.
   */
  name: [first: string, middle: string, last: string];
  born: string;
  man?: boolean;
  /**
   * Left out for the resident who has no room yet, and for the discharged and the deceased one.
   */
  room?: number;
  /** `undefined` for a resident who arrived yesterday, without a picture and a facesheet. */
  look?: Look;
  /**
   * Record fields that only some residents need, such as `statusId` for those who are no longer in
   * the facility.
   */
  more: Fields;
}

const walker = { mobilityStatus: 'nonAmbulatoryWalker' };

/** Residents of the main facility. Together they cover every case of lists and facesheets. */
const known: Person[] = [
  {
    name: ['Harold', 'Emil', 'Lindqvist'],
    born: '1941-08-03',
    man: true,
    room: 104,
    look: { wall: '#dfe9ee', shirt: '#41637a', skin: '#efc9ae', hair: '#d9dcdf', cut: 'short', glasses: true },
    more: {
      biography:
        'Ran the ferry to the outer islands for thirty-one years and still reads the tide table at breakfast. ' +
        'Likes his coffee black, the window open and the radio on low.',
      dnrStatus: 'dnr',
      religion: 'Lutheran',
      eyeColorId: 'blue',
      height: 70,
      onHomeHealth: true,
      homeHealthAgency: 'Northlight Home Health',
      ...walker,
    },
  },
  {
    name: ['Eleanor', 'Ruth', 'Voss'],
    born: '1938-02-19',
    room: 101,
    look: { wall: '#e7e9dc', shirt: '#4f7a6b', skin: '#f0c8aa', hair: '#ececea', cut: 'bun', glasses: true },
    more: { biography: 'Taught school for forty years and corrects the menu.', dnrStatus: 'polst' },
  },
  {
    name: ['Arthur', '', 'Nakagawa'],
    born: '1944-11-27',
    man: true,
    room: 106,
    look: { wall: '#dde8e4', shirt: '#3f4f66', skin: '#e3b48c', hair: '#c9ccd0', cut: 'sides', glasses: true },
    more: { biography: 'Builds radios. Ask him before you move the antenna.', dnrStatus: 'fullCode' },
  },
  {
    name: ['Rosalind', 'Marie', 'Achterberg'],
    born: '1935-05-08',
    room: 112,
    look: { wall: '#f3e4dc', shirt: '#8c5468', skin: '#f2cdb4', hair: '#b9bec4', cut: 'long' },
    more: {
      biography: 'Sang in the opera choir. Music calms her when the afternoon gets long.',
      dnrStatus: 'dnr',
      onHospice: true,
      hospiceAgency: 'Evergreen Hospice',
      mobilityStatus: 'nonAmbulatoryBedriddenPartial',
      continenceStatus: 'incontinentBoth',
      canFollowInstructions: false,
    },
  },
  {
    name: ['Mae', '', 'Okonkwo'],
    born: '1947-09-14',
    room: 115,
    look: { wall: '#e9e1ef', shirt: '#b06a3b', skin: '#8a5a3c', hair: '#8f9095', cut: 'curls' },
    more: { biography: 'Grows tomatoes on the balcony.', dnrStatus: 'fullCode' },
  },
  {
    name: ['Tomás', 'Luis', 'Iturralde'],
    born: '1950-01-30',
    man: true,
    room: 108,
    look: { wall: '#efe6d3', shirt: '#7a5c3e', skin: '#c98f66', hair: '#6d6a68', cut: 'short', moustache: true },
    more: { biography: 'Ran a bakery, and is up at four.', dnrStatus: 'none', primaryLanguage: 'Spanish' },
  },
  {
    name: ['Wilhelmina', 'Josephine', 'Prentice-Okafor'],
    born: '1931-12-02',
    room: 112,
    look: { wall: '#f1e2e4', shirt: '#56708f', skin: '#f4d2bb', hair: '#d8c3a5', cut: 'curls' },
    more: { biography: 'Goes by Billie.', dnrStatus: 'fullCode', mobilityStatus: 'nonAmbulatoryWheelchair' },
  },
  {
    name: ['Cornelius', '', 'Adeyemi'],
    born: '1943-06-21',
    man: true,
    room: 118,
    look: { wall: '#e6ebe0', shirt: '#2f5d62', skin: '#6f4630', hair: '#d4d6d8', cut: 'sides' },
    more: {
      biography: 'Played chess for the city.',
      dnrStatus: 'dnr',
      continenceStatus: 'incontinentUrine',
      ...walker,
    },
  },
  {
    name: ['Beatrix', '', 'Solano'], // no room yet
    born: '1952-04-11',
    look: { wall: '#e3e7f0', shirt: '#7d4f7a', skin: '#b97c53', hair: '#3f3b3a', cut: 'bun' },
    more: { biography: 'Paints the harbor in every weather.', dnrStatus: 'none' },
  },
  { name: ['Ines', '', 'Calloway'], born: '1946-10-05', room: 101, more: { dnrStatus: 'none' } },
  {
    name: ['Otto', 'Karl', 'Brandvold'],
    born: '1939-03-17',
    man: true,
    look: anyLook(3, true, 'old'),
    more: { statusId: 'discharged' },
  },
  {
    name: ['Pearl', '', 'Whitcombe'],
    born: '1929-07-25',
    look: anyLook(10, false, 'old'),
    more: { statusId: 'deceased' },
  },
];

/**
 * Both lists of first names have 13 entries, and there are 17 family names. As 2 × 13 and 17 share
 * no factor, a pair of names comes back only after 442 people. A list of another length can
 * shorten that cycle a lot.
 */
const women = 'Ada Clara Edith Flora Hazel Lucille Mabel Nora Opal Rosa Vera Wilma Ruth'.split(' ');
const men = 'Ben Cyrus Emil Frank Hugo Isaac Leon Milton Otis Paul Ralph Theo Walter'.split(' ');
/**
 * The text spans two lines, so it is split at any run of whitespace. Splitting at single spaces
 * would leave a line break and empty names in the list.
 */
const families = `Moss Hale Navarro Whitfield Sato Carver Duval Iverson Mbeki Quill Romano Thorne Abara Bellweather
  Fenwick Garza Kestrel`.split(/\s+/);

/** Further residents, with 440 different names. */
function someone(index: number, rooms: number[]): Person {
  // Odd numbers are men. Halving the index moves both lists of first names on by one for each
  // pair, and puts the two of a pair into the same room. Number 5 is the third man, born
  // 1940-06-15: 1930 + 35 % 25, month 5 % 9 + 1, day 15. Months stay within 01 to 09 and days
  // within 10 to 19, so each date is valid.
  const man = index % 2 === 1;
  return {
    name: [cycle(man ? men : women, index >> 1), '', cycle(families, index)],
    born: `${1930 + ((index * 7) % 25)}-0${(index % 9) + 1}-1${index % 10}`,
    man,
    room: cycle(rooms, index >> 1),
    look: anyLook(index, man, 'old'),
    more: { dnrStatus: cycle(['fullCode', 'polst', 'dnr', 'none'], index), ...(index % 4 ? {} : walker) },
  };
}

/** Residents of a facility. */
export function people(count: number, rooms: number[], isMain: boolean): Person[] {
  // `known` has twelve entries and they come first, so their positions 0 to 11 stay fixed,
  // whatever `count` is. A new entry in between would move those after it. With 15 residents the
  // main facility gets three generated ones, numbers 0 to 2, while another facility starts at 200.
  // If `count` is below twelve, the length is negative, `Array.from` yields nothing, and the main
  // facility still gets all twelve.
  const first = isMain ? known : [];
  // other names than in the main facility
  return [
    ...first,
    ...Array.from({ length: count - first.length }, (_, index) => someone(index + (isMain ? 0 : 200), rooms)),
  ];
}
