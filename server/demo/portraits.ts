/*
 * Builds small SVG portraits from a set of colours and a haircut. `portrait` stacks filled paths
 * from the wall up to the hair and moustache, with the glasses on top, and returns the markup as a
 * string. `anyLook` picks the parts from fixed lists by number, so the same number gives the same
 * picture.
 */
import { cycle } from './demo-facility.ts';

/** Draws a person without a face, recognizable by hair, glasses and clothes. */
export interface Look {
  wall: string;
  shirt: string;
  skin: string;
  hair: string;
  /**
   * A new entry in `cuts` is accepted here without further changes.
   */
  cut: keyof typeof cuts;
  glasses?: boolean;
  moustache?: boolean;
}

/**
 * Shared by `bun` and `long`, which differ only in the hair behind the head.
 */
const swept = 'M25 35c0-14 7-20 16-20s15 7 14 20c-3-8-8-11-12-12-5 5-12 7-18 12Z';
/**
 * A path has no circle command, so two half arcs are drawn, out and back, starting at the leftmost
 * point: x 40 and r 8 start at 32.
 */
const circle = (x: number, y: number, r: number) =>
  `M${x - r} ${y}a${r} ${r} 0 1 0 ${2 * r} 0a${r} ${r} 0 1 0 ${-2 * r} 0`;
/** Hair behind the head, and hair over the brow. */
const cuts = {
  sides: ['', 'M25 40c-4-8-2-16 2-19-1 5 0 10-2 19ZM55 40c4-8 2-16-2-19 1 5 0 10 2 19Z'],
  short: ['', 'M25 36c-3-14 5-22 16-22 10 0 17 8 14 22-1-8-4-12-8-13-8 2-15 1-18 2-2 2-4 6-4 11Z'],
  bun: [circle(40, 12, 8), swept],
  long: ['M40 11c-15 0-20 11-20 22 0 9 0 16 3 21h34c3-5 3-12 3-21 0-11-5-22-20-22Z', swept],
  curls: [
    [circle(26, 27, 9), circle(54, 27, 9), circle(33, 18, 9), circle(47, 18, 9)].join('') +
      [circle(24, 37, 7), circle(56, 37, 7)].join(''),
    'M25.5 33c0-12 6-16 14.5-16s14.5 4 14.5 16c-2-6-5-8-8-8.5-4 1.5-9 1.5-13 0-3 .5-6 2.5-8 8.5Z',
  ],
} as const;
const lenses = `${circle(34, 36, 4.6)}${circle(46, 36, 4.6)}M38.6 35.5q1.4-1 2.8 0M29.4 35l-3.5-1M50.6 35l3.5-1`;
const lip = 'M33 43.5q7-4 14 0-3 2.5-7 1.5-4 1-7-1.5Z';

export function portrait({ wall, shirt, skin, hair, cut, glasses, moustache }: Look) {
  const [behind, brow] = cuts[cut];
  // SVG paints in this order, so the hair behind must come before the shirt and the neck, and the
  // brow after the face.
  const shapes = [
    ['M0 0h80v80H0z', wall],
    [behind, hair],
    ['M6 80c1-15 14-22 34-22s33 7 34 22Z', shirt],
    ['M32 46h16v12c0 4-4 7-8 7s-8-3-8-7Z', skin],
    ['M32 51c5 4 11 4 16 0v4c-5 4-11 4-16 0Z', '#0000001a'],
    ['M25.5 35a14.5 17.5 0 1 0 29 0a14.5 17.5 0 1 0 -29 0', skin],
    [brow, hair],
    [moustache ? lip : '', hair],
  ];
  // Drops shapes without a path, such as the back hair of `short` or a missing moustache.
  const drawn = shapes.filter(([shape]) => shape).map(([shape, colour]) => `<path fill="${colour}" d="${shape}"/>`);
  // Drawn last and without a fill, so the face stays visible through the lenses.
  if (glasses) drawn.push(`<path fill="none" stroke="#2c3440" stroke-width="1.6" d="${lenses}"/>`);
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 80 80">${drawn.join('')}</svg>`;
}

const walls = ['#dde8e4', '#e3e7f0', '#f1e2e4', '#e6ebe0', '#efe6d3', '#e9e1ef', '#f3e4dc'];
const shirts = ['#3f4f66', '#7d4f7a', '#56708f', '#2f5d62', '#4f7a6b', '#b06a3b', '#8c5468', '#7a5c3e', '#5b6b3f'];
/**
 * As many as there are walls. `anyLook` therefore shifts the skin by one after each seven numbers,
 * or a wall would always come with the same skin: number 7 has the first wall again, but the
 * second skin.
 */
const skins = ['#e3b48c', '#b97c53', '#f4d2bb', '#6f4630', '#f0c8aa', '#8a5a3c', '#c98f66'];
const hairs = {
  old: ['#c9ccd0', '#d8c3a5', '#ececea', '#8f9095', '#b9bec4'],
  young: ['#3f3b3a', '#6b4a34', '#a5713f'],
};

/** A look for each number. Consecutive ones differ in every detail. */
export const anyLook = (number: number, man: boolean, age: keyof typeof hairs): Look => ({
  wall: cycle(walls, number),
  shirt: cycle(shirts, number),
  skin: cycle(skins, number + Math.floor(number / 7)),
  hair: cycle(hairs[age], number),
  cut: man
    ? cycle(age === 'old' ? (['short', 'sides'] as const) : (['short'] as const), number >> 1)
    : cycle(['bun', 'long', 'curls'] as const, number >> 1),
  glasses: number % 3 === 1,
  moustache: man && number % 5 === 3,
});
