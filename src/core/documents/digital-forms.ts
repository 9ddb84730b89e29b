/** Who signs, and the fields of the state's PDF for the signature and its date. Their names are those in the file. */
export interface DigitalFormSigner {
  role: 'resident' | 'residentRep' | 'facilityRep' | 'physician';
  pdfSignatureField: string | null;
  signatureDateField?: string;
}

export interface DigitalFormConfig {
  /** The id that library templates refer to. */
  digitalFormId: string;
  state: string;
  schemaVersion: number;
  /** The key of the form in the app. */
  useFor: string;
  /** One slot for each signature. With several signers in one slot, any one of them is enough. */
  signers: readonly (readonly DigitalFormSigner[])[];
}

const signer = (
  role: DigitalFormSigner['role'],
  pdfSignatureField: string | null,
  signatureDateField?: string,
): DigitalFormSigner => ({
  role,
  pdfSignatureField,
  ...(signatureDateField && { signatureDateField }),
});
const california = (title: string, useFor: string, ...signers: DigitalFormSigner[][]): DigitalFormConfig => ({
  digitalFormId: `US-CA/LIC ${title}`,
  state: 'US-CA',
  schemaVersion: 1,
  useFor,
  signers,
});

/** State forms that can be filled in and signed on screen. "incident-report" only has a PDF. */
export const DIGITAL_FORMS: readonly DigitalFormConfig[] = [
  california('601 - Identification and Emergency Information', 'id-and-emergency', [
    signer('resident', 'Text1', 'Text4'),
    signer('residentRep', 'Text2', 'Text4'),
  ]),
  california(
    '602A - Physicians Report',
    'physicians-report',
    [signer('residentRep', 'resident/rep signature', 'date 1 pg 1')],
    [signer('physician', 'physicians signature', 'date signed')],
  ),
  california(
    '603 - Preplacement Appraisal Information',
    'preplacement-appraisal-information',
    [signer('residentRep', 'Signature', 'Pg2DateCompleted')],
    [signer('facilityRep', 'Signature2', 'Pg2DateCompleted2')],
  ),
  california('605A - Release of Client Resident Medical Information', 'release-of-medical-information', [
    signer('residentRep', 'client or rep signature', 'date singed'),
  ]),
  california('613 - Personal Rights - Adult Community Care Facilities', 'personal-rights', [
    signer('residentRep', 'representative signature 1', 'date 1'),
  ]),
  california('621 - Client Resident Personal Property and Valuables', 'personal-properties-and-valuables', [
    signer('residentRep', null),
  ]),
  california('624 - Unusual Incident Injury Report', 'incident-report'),
  california('624A - Death Report', 'death-report'),
  california(
    '625 - Appraisal - Needs and Services Plan',
    'appraisal-needs-and-services-plan',
    [signer('residentRep', 'LIC 625 44', 'LIC 625 45'), signer('resident', 'LIC 625 46', 'LIC 625 47')],
    [signer('facilityRep', 'LIC 625 42', 'LIC 625 43')],
  ),
  california('627C - Consent for Emergency Medical Treatment', 'medical-consent', [
    signer('residentRep', 'client-representative signature 1', 'date 1'),
  ]),
  california(
    '9158 - Telecommunications Device Notification',
    'telecommunications-device-notification',
    [signer('resident', 'Text2', 'Date Sign'), signer('residentRep', 'Text1', 'Date Sign2')],
    [signer('facilityRep', 'Text3', 'Date Sign3')],
  ),
  california(
    '9172 - Functional Capability Assessment',
    'functional-capability-assessment',
    [
      signer(
        'residentRep',
        'SIGNATURE OF APPLICANT OR AUTHORIZED REPRESENTATIVE:',
        'DATE COMPLETED BY APPLICANT OR AUTHORIZED REPRESENTATIVE:',
      ),
    ],
    [
      signer(
        'facilityRep',
        'SIGNATURE OF LICENSEE OR FACILITY REPRESENTATIVE:',
        'DATE COMPLETED BY LICENSEE OR FACILITY REPRESENTATIVE:',
      ),
    ],
  ),
];

const byId = new Map(DIGITAL_FORMS.map((form) => [form.digitalFormId, form]));

export const getDigitalFormConfig = (digitalFormId: string | null | undefined) => byId.get(digitalFormId ?? '');
/** Whether a document is filled in on screen. */
export const hasScreenForm = (form: DigitalFormConfig | undefined) => !!form && form.useFor !== 'incident-report';
export const getDigitalFormByStateAndUseFor = (state: string | null | undefined, useFor: string) =>
  DIGITAL_FORMS.find((form) => form.state === state && form.useFor === useFor);
