/*
 * Checks that only the whole text after the first "@" counts, ignoring case and outer spaces, so
 * that subdomains, longer domains and quoted addresses fail, as does an empty domain.
 */
import { isOperatorStaff } from './operator-staff';

describe('the operator’s staff', () => {
  it.each([
    ['ana@operator.org', 'operator.org', true],
    ['Ana@Operator.ORG ', 'operator.org', true],
    ['x@notoperator.org', 'operator.org', false],
    ['x@mail.operator.org', 'operator.org', false],
    ['"x@operator.org"@example.org', 'operator.org', false],
    ['ana@operator.org', '', false],
    ['ana', '', false],
    [null, 'operator.org', false],
  ])('%s at "%s": %s', (email, domain, expected) => expect(isOperatorStaff(email, domain)).toBe(expected));
});
