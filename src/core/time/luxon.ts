import { Settings } from 'luxon';

declare module 'luxon' {
  interface TSSettings {
    throwOnInvalid: true;
  }
}

// A wrong date is an error where it arises, not the words "Invalid DateTime" in a resident's record.
Settings.throwOnInvalid = true;
// The app speaks US English on every device: a Spanish phone would write "8:05 p. m.", and could not read "8:05 PM".
Settings.defaultLocale = 'en-US';
