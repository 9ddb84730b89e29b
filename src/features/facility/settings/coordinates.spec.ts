/*
 * Pins down which notations are read, and that doubtful text gives nothing rather than half a
 * point.
 */
import { readCoordinates } from './coordinates';

/**
 * 34 + 3/60 + 8.5/3600 is 34.0523611 at seven decimals. West makes the longitude negative.
 */
const losAngeles = [34.0523611, -118.2436944];

describe('pasted coordinates', () => {
  // Covers swapped order, typographic marks, lower case and a minus on zero degrees.
  it.each([
    ['34.05, -118.25', [34.05, -118.25]],
    ['34.05 -118.25', [34.05, -118.25]],
    ['(34.05,-118.25)', [34.05, -118.25]],
    ['-118.25,34.05', [34.05, -118.25]],
    ['-34.05+118.25', [-34.05, 118.25]],
    [`34°3'8.5"N 118°14'37.3"W`, losAngeles],
    [`34° 3' 8.5" N, 118° 14' 37.3" W`, losAngeles],
    [`118° 14′ 37.3″ W, 34° 3′ 8.5″ N`, losAngeles],
    ['34.05 N, 118.25 W', [34.05, -118.25]],
    ['N 34.05, W 118.25', [34.05, -118.25]],
    ['n 34.05 w 118.25', [34.05, -118.25]],
    ['34.05° S 18.25° E', [-34.05, 18.25]],
    [`-0° 30' 0", 10.5`, [-0.5, 10.5]],
  ])('%s is read whole', (text, [latitude, longitude]) => {
    expect(readCoordinates(text)).toEqual({ latitude, longitude });
  });

  // Among these are a lone number, a third number, two norths, a sign against a letter, values off
  // the globe, and 75 minutes.
  it.each([
    '34.05',
    '12 Harbor Lane',
    '34.05, -118.25, 12',
    '34.05 N, 118.25 N',
    '-34 S, 18 E',
    '95, 190',
    '0, 0',
    "34° 75' N, 18 E",
  ])('%s is not read at all', (text) => expect(readCoordinates(text)).toBeUndefined());
});
