import { Settings } from 'luxon';
import { now } from './clock';

declare module 'luxon' {
  interface TSSettings {
    throwOnInvalid: true;
  }
}

// An invalid date throws where it is created, instead of showing "Invalid DateTime" in a resident's record.
Settings.throwOnInvalid = true;
// The app uses US English on every device. A Spanish phone would write "8:05 p. m." and could not parse "8:05 PM".
Settings.defaultLocale = 'en-US';
Settings.now = now;
