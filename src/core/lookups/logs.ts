/** Body parts that appear on one side of the body chart, or on both. */
const front = (name: string) => ({ name, frontal: 'front' });
/**
 * The value is the same word that the back planes in `bodyPlanes` carry, so a part and a plane can
 * be compared directly.
 */
const back = (name: string) => ({ name, frontal: 'back' });
/**
 * Here `null` means no restriction, not an unknown side. A filter for one side has to let it
 * through as well, or parts such as the head and the knee would be missing from both.
 */
const around = (name: string) => ({ name, frontal: null });

export const moods = {
  neutral: 'Neutral',
  happy: 'Happy',
  sad: 'Sad',
  irritated: 'Irritated',
  angry: 'Angry',
  depressed: 'Depressed',
  anxious: 'Anxious',
  agitated: 'Agitated',
  abusive: 'Abusive',
  confused: 'Confused',
};

/**
 * The id for None is `no` here but `none` in `bmTextures`, so the two can't share a check for an
 * empty result.
 */
export const bmSizes = {
  no: 'None',
  sm: 'Small',
  md: 'Medium',
  lg: 'Large',
};

export const bmTextures = {
  none: 'None',
  solid: 'Solid',
  soft: 'Soft',
  diarrhea: 'Diarrhea',
  liquid: 'Liquid',
};

export const mealTypes = {
  breakfast: 'Breakfast',
  lunch: 'Lunch',
  dinner: 'Dinner',
  morSnack: 'Morning Snack',
  aftSnack: 'Afternoon Snack',
  eveSnack: 'Evening Snack',
  snack: 'Snack',
};

export const sleepChecks = {
  asleep: 'Asleep',
  awake: 'Awake',
};

export const positions = {
  sit: 'Sitting',
  recline: 'Reclining',
  lie: 'Lying',
};

/**
 * `back` also covers the center, so it is the middle choice between left and right and not the
 * opposite of a front.
 */
export const positionSides = {
  left: 'Left',
  back: 'Back/Center',
  right: 'Right',
};

/**
 * `didNotUrinate` leaves nothing to measure, which agrees with `amount` not being required for
 * `urineLogs` in `readings`.
 */
export const urineLogTypes = {
  catheter: 'Catheter',
  urinated: 'Urinated',
  didNotUrinate: 'Did Not Urinate',
};

export const urineColors = {
  clear: 'Clear',
  yellow: 'Yellow',
  dark: 'Dark Yellow',
  blood: 'Blood in Urine',
};

export const activityTypes = {
  activity: {
    name: 'Activity',
    description: "An activity that's done within the facility's premises.",
    filterOptions: { isVisible: true, label: 'Activity' },
  },
  outing: {
    name: 'Outing',
    description: "An activity done outside the facility's premises.",
    filterOptions: { isVisible: true, label: 'Outing' },
  },
};

/**
 * Two sides by three columns make six planes. Each key joins its own `frontal` and `lateral`, as
 * in `front` and `left` for `front-left`, so a key can be built from the two values.
 */
export const bodyPlanes = {
  'front-left': { name: 'Front Left', frontal: 'front', lateral: 'left' },
  'front-middle': { name: 'Front Middle', frontal: 'front', lateral: 'middle' },
  'front-right': { name: 'Front Right', frontal: 'front', lateral: 'right' },
  'back-left': { name: 'Back Left', frontal: 'back', lateral: 'left' },
  'back-middle': { name: 'Back Middle', frontal: 'back', lateral: 'middle' },
  'back-right': { name: 'Back Right', frontal: 'back', lateral: 'right' },
};

/**
 * Ordered from head to toe. Some regions are split by side: `palm` is on the front and `hand` on
 * the back, and likewise the shins and the calves. A part says nothing about left or right; in
 * these tables only the `lateral` of a plane does.
 */
export const bodyParts = {
  head: around('Head'),
  forehead: front('Forehead'),
  eye: front('Eye'),
  ear: around('Ear'),
  mouth: front('Mouth'),
  nose: front('Nose'),
  cheek: front('Cheek'),
  jaw: front('Jaw'),
  chin: front('Chin'),
  neck: around('Neck'),
  shoulder: around('Shoulder'),
  'upper-arm': around('Upper Arm'),
  elbow: around('Elbow'),
  forearm: around('Forearm'),
  wrist: around('Wrist'),
  hand: back('Hand'),
  palm: front('Hand (Palm)'),
  thumb: around('Thumb'),
  'index-finger': around('Index Finger'),
  'middle-finger': around('Middle Finger'),
  'ring-finger': around('Ring Finger'),
  'pinky-finger': around('Pinky Finger'),
  chest: front('Chest'),
  'pec-breast': front('Pec/Breast'),
  ribs: around('Ribs'),
  'upper-abdomen': front('Upper Abdomen'),
  'lower-abdomen': front('Lower Abdomen'),
  hip: around('Hip'),
  pelvis: front('Pelvis'),
  groin: front('Groin'),
  'upper-back': back('Upper Back'),
  'shoulder-blade': back('Shoulder Blade'),
  'mid-back': back('Mid Back'),
  'lower-back': back('Lower Back'),
  buttocks: back('Buttocks'),
  'upper-thigh': around('Upper Thigh'),
  'mid-thigh': around('Mid Thigh'),
  'lower-thigh': around('Lower Thigh'),
  knee: around('Knee'),
  'upper-shin': front('Upper Shin'),
  'mid-shin': front('Mid Shin'),
  'lower-shin': front('Lower Shin'),
  'upper-calf': back('Upper Calf'),
  'mid-calf': back('Mid Calf'),
  'lower-calf': back('Lower Calf'),
  ankle: around('Ankle'),
  foot: around('Foot'),
  heel: back('Heel'),
  'big-toe': around('Big Toe'),
  'long-toe': around('Long Toe'),
  'middle-toe': around('Middle Toe'),
  'ring-toe': around('Ring Toe'),
  'pinky-toe': around('Pinky Toe'),
};

export const bodyAbnormalities = {
  abrasion: 'Abrasion',
  blister: 'Blister',
  bruise: 'Bruise',
  bumps: 'Bumps',
  burn: 'Burn',
  cut: 'Cut',
  hives: 'Hives',
  rash: 'Rash',
  scratch: 'Scratch',
  'skin-tear': 'Skin Tear',
  swollen: 'Swollen/Swelling',
  ulcer: 'Ulcer',
  wart: 'Wart',
};

/**
 * `rating` is one less than the key: level 3 is Moderate with rating 2. Don't mix them up, as 1 to
 * 4 are valid as either. At run time the keys are strings, and `Object.keys` lists them in
 * ascending order however they are written here.
 */
export const severityLevels = {
  1: { name: 'Negligible', rating: 0 },
  2: { name: 'Minor', rating: 1 },
  3: { name: 'Moderate', rating: 2 },
  4: { name: 'Serious', rating: 3 },
  5: { name: 'Severe', rating: 4 },
};

/**
 * A cubic centimeter equals a milliliter, so the choice changes the label but not the number, and
 * a single limit suits both.
 */
export const urineMeasurements = {
  ml: { name: 'Milliliters', abbreviation: 'ml' },
  cc: { name: 'Cubic Centimeters', abbreviation: 'cc' },
};

/**
 * These do need converting: 37 °C is 98.6 °F. The range of 80 to 120 in `readings` fits a body
 * temperature in Fahrenheit only.
 */
export const temperatureUnits = {
  fahrenheit: { name: 'Fahrenheit', abbreviation: '°F' },
  celsius: { name: 'Celsius', abbreviation: '°C' },
};

/**
 * A weight means little without its unit: 70 kg is about 154 lbs, and both numbers lie within the
 * limits in `readings`.
 */
export const weightUnits = {
  lbs: { name: 'Pounds', abbreviation: 'lbs' },
  kg: { name: 'Kilograms', abbreviation: 'kg' },
};
