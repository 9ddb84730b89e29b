/** Records of the demo data, whose ids are the same in every new database. */
export const samples = {
  residentId: 'af3023a2-3e3f-411a-a0bf-ffe2ac8ead45',
  medicationBatchId: '6fdf7eee-9166-470f-aa04-9323890c9aef',
  /** An LIC 601, and the resident whom it is about. */
  formId: '46e58d05-bfa6-42ea-a002-a5d2ca7db015',
  formResidentId: '214d563c-8596-4a16-aa93-5939f4628f1f',
};
