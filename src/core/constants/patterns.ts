import { composeRegExp } from './compose-reg-exp';

const MIME_TYPE = /^[a-zA-Z]+\/[a-zA-Z0-9\-+.]+$/;
/** Checks the first characters only, because the text may be a whole picture. */
const BASE64_STRING = /^[A-Za-z\d+/_-]{1,100}/;

/** By calendar day, week or day of the year. */
const DAY =
  /([+-]?\d{4}(?!\d{2}\b))(-(0[1-9]|1[0-2])(-(0[1-9]|[12]\d|3[01]))?|W(0[1-9]|[1-4]\d|5[0-2])(-[1-7])?|(00[1-9]|0[1-9]\d|[12]\d{2}|3([0-5]\d|6[1-6])))/;
const TIME = /(T([01]\d|2[0-3]):[0-5]\d:[0-5]\d([.,]\d+)?|(24:00)([.,]\d+)?)(Z|[+-][01]\d:[0-5]\d)?/;

const HOST_LABEL = /[a-zA-Z\d](?:[a-zA-Z\d-]{0,61}[a-zA-Z\d])?/;
const PATH = /(?:\/[\w%.~+-]*)*(?:\?[\w;&%.~+=-]*)?(?:#[\w-]*)?/;

const NUMBER = /(?:\d+\.?\d*|\.\d+)/;
const STRENGTH = composeRegExp`${NUMBER}(?:(?:-${NUMBER}){1,2}|:${NUMBER})?`;

export const REGEX_PATTERNS = {
  MIME_TYPE,
  BASE64_STRING,
  ISO_TIMESTAMP: composeRegExp`^${DAY}${TIME}$`,
  ISO_DATE: composeRegExp`^${DAY}(${TIME})?$`,
  /** Also accepts the id that is all zeros. */
  UUID4:
    /^(?:[\da-fA-F]{8}-[\da-fA-F]{4}-4[\da-fA-F]{3}-[89abAB][\da-fA-F]{3}-[\da-fA-F]{12}|0{8}-0{4}-0{4}-0{4}-0{12})$/,
  /** At least 8 characters without spaces, with a lowercase letter, an uppercase letter and a digit. */
  PASSWORD: /^(?=.*[a-z])(?=.*[A-Z])(?=.*\d)\S{8,}$/,
  WEB_URL: composeRegExp`^(?:https?:\/\/)?${HOST_LABEL}(?:\.${HOST_LABEL})*(?::\d+)?${PATH}$`,
  DATA_URL: composeRegExp`^data:${MIME_TYPE};base64,${BASE64_STRING}`,
  EMAIL: composeRegExp`^[\w.!#$%&'*+/=?^\x60{|}~-]+@${HOST_LABEL}(?:\.${HOST_LABEL})+$`,
  PHONE_NUMBER: /^(\+1[-.]?)?\d{3}[-.]?\d{3}[-.]?\d{4}$/,
  /** `7:05` or `19:30` */
  SCHEDULE_TIME: /^(0?\d|1\d|2[0-3]):[0-5]\d$/,
  CONTAINS_UPPERCASE: /[A-Z]/,
  CONTAINS_LOWERCASE: /[a-z]/,
  CONTAINS_NUMBER: /\d/,
  /** `5`, `5/325`, `5-10` or `1:1000`, without a unit. */
  MEDICATION_STRENGTH: composeRegExp`^${STRENGTH}(?:\/${STRENGTH})*$`,
};
