/**
 * Fixed options for giving medication, destroying it and ordering it from a pharmacy, each table
 * keyed by id. A plain entry maps the id straight to its label, while entries with `filterOptions`
 * also carry their place in a filter. The tables don't refer to each other, so ids that occur in
 * several of them, such as `pop` or `pending`, are separate entries, and a change to one leaves
 * the rest as they were.
 */
export const medicationTaskStates = {
  created: 'Created',
  pop: 'Prep',
  pass: 'Give',
  popOmitted: 'Prep Omitted',
  passOmitted: 'Give Omitted',
  omit: 'Omit',
};

/**
 * The ids also occur in `medicationTaskStates`, but the labels differ: `pop` reads Popped here and
 * Prep there, `pass` reads Passed here and Give there. Match on the id, not on the label.
 */
export const medicationMarStates = {
  pop: 'Popped',
  pass: 'Passed',
  omit: 'Omitted',
};

/** Where an amount is: with the resident, prepared, or destroyed. No record stores it yet. */
export const medicationInventoryTypes = {
  resident: 'Resident',
  pop: 'Prep',
  destroy: 'Destroy',
};

export const omittedMedicationReasons = {
  refused: 'Refused',
  missed: 'Missed',
  held: 'Withheld',
  contaminated: 'Contaminated',
  discontinued: 'Discontinued',
  discrepancy: 'Count Discrepancy',
  out: 'Out of Facility',
  homeVisit: 'Home Visit',
  hospital: 'At Hospital',
  undelivered: 'Prescription Undelivered',
  other: 'Other',
};

export const prnResponses = {
  improved: { name: 'Improved', description: 'Effective / Improved' },
  nochange: { name: 'No Change', description: 'Ineffective / No Change' },
  worse: { name: 'Worse', description: 'Negative Effect / Worse' },
};

/**
 * Close to `omittedMedicationReasons` but not interchangeable: this table has `contamination`, the
 * other has `contaminated`.
 */
export const medicationDestructionItemReasons = {
  expired: 'Expired',
  discontinued: 'Discontinued',
  'resident-discharged': 'Resident Discharged',
  'resident-deceased': 'Resident Deceased',
  'refused-by-resident': 'Refused by Resident',
  contamination: 'Contamination',
  found: 'Found',
  other: 'Other',
};

/**
 * The state of a single item. `medicationDestructionStatuses` shares three of these ids, but has
 * `waiting-for-witness` where an item has `to-be-destroyed`, so a status can't be copied from one
 * to the other without a check.
 */
export const medicationDestructionItemStatuses = {
  'details-needed': 'Details Needed',
  'ready-for-destruction': 'Ready for Destruction',
  'to-be-destroyed': 'To be Destroyed',
  destroyed: 'Destroyed',
};

export const medicationDestructionStatuses = {
  'details-needed': 'Details Needed',
  'ready-for-destruction': 'Ready for Destruction',
  'waiting-for-witness': 'Waiting for Witness',
  destroyed: 'Destroyed',
};

/**
 * `position` is independent of the order of the keys: Failed stands third but has position 5, and
 * Received stands sixth but has position 3. Hidden entries have no position at all, so check
 * `isVisible` before sorting by it.
 */
export const medicationOrderStatuses = {
  pending: {
    name: 'Pending',
    description: 'The medication order has been queued to be processed.',
    filterOptions: { isVisible: true, position: 1 },
  },
  ordered: {
    name: 'Ordered',
    description: 'The pharmacy has received the medication order, and the facility is waiting for it to be filled.',
    filterOptions: { isVisible: true, position: 2 },
  },
  failed: {
    name: 'Failed',
    description: 'The pharmacy failed to receive the medication order.',
    filterOptions: { isVisible: true, position: 5 },
  },
  filled: {
    name: 'Filled',
    description: 'The pharmacy has filled the medication order',
    filterOptions: { isVisible: false },
  },
  completed: {
    name: 'Completed',
    description: 'The medication order has been received by the facility.',
    filterOptions: { isVisible: false },
  },
  received: {
    name: 'Received',
    description: 'The medication order has been received by the facility.',
    filterOptions: { isVisible: true, position: 3 },
  },
  cancelled: {
    name: 'Cancelled',
    description: 'The medication order has been canceled.',
    filterOptions: { isVisible: true, position: 4 },
  },
};

/**
 * An item has no `ordered` or `completed`, so those two statuses of an order have no counterpart
 * here.
 */
export const medicationOrderItemStatuses = {
  pending: 'Pending',
  failed: 'Failed',
  filled: 'Filled',
  cancelled: 'Cancelled',
  received: 'Received',
};

export const pharmacyApiMessageStatuses = {
  pending: {
    name: 'Pending',
    description: 'The pharmacy message has not yet been accepted or rejected',
    filterOptions: { isVisible: true, position: 1 },
  },
  accepted: {
    name: 'Accepted',
    description: 'The pharmacy message has been accepted and the inventory item has been added to the medication',
    filterOptions: { isVisible: true, position: 2 },
  },
  rejected: {
    name: 'Rejected',
    description: 'The pharmacy message has been rejected and no inventory item was added',
    filterOptions: { isVisible: true, position: 3 },
  },
};

export const pharmacyApiMessageTypes = {
  newRx: 'New Rx Fill',
  refill: 'Refill Order',
};

export const pharmacyOrderingMethods = {
  fax: { name: 'Fax', description: 'Send order information via fax.' },
  email: { name: 'Email', description: 'Send order information via email.' },
};

export const pharmacySoftwareVendors = {
  digitalRx: 'Digital Rx',
};

export const recordChangeStatuses = {
  pending: 'Pending',
  accepted: 'Accepted',
  rejected: 'Rejected',
};

export const recordChangeTypes = {
  create: 'Create',
  update: 'Update',
};
