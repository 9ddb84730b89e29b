/*
 * Who works for the operator of the service. This file imports nothing, so that the local server asks the same question.
 */

/** The part after the "@" in their email addresses. Empty: nobody works for the operator. */
export const operatorEmailDomain: string = 'operator.example.org';

/** Compares the whole domain: `x@notoperator.example.org` is somebody else. */
export const isOperatorStaff = (email: string | null | undefined, domain = operatorEmailDomain) =>
  !!domain && email?.trim().toLowerCase().split('@').slice(1).join('@') === domain.toLowerCase();
