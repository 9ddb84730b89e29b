/*
 * Everything that a role can allow. This file imports nothing, so that the local server checks calls against the same
 * table.
 */

type Method = 'find' | 'create' | 'update' | 'delete' | 'viewPrivate';
/** Services by path, with the methods that a permission allows. */
type Services = Readonly<Record<string, readonly Method[]>>;

/**
 * An empty object is a full entry: `definition` then derives the label and the services from the
 * action's name and its area. An action that `usual` doesn't know needs its own label, since there
 * is no word to build one from. `only` wins over `also`; the two are never combined.
 */
interface Action {
  /** Replaces the usual label, such as "Create Resident Groups". */
  label?: string;
  /** Roles can have it, but the role page doesn't offer it. */
  isHidden?: boolean;
  /** Allows these services in addition to those of its area. */
  also?: Services;
  /** Allows only these services, and none of its area's. */
  only?: Services;
}

/**
 * One row of the table of permissions. Its key in `areas` starts with a key of `groups` and a dot;
 * without such a group, `getPermissionGroups` would leave the row out.
 */
interface Area {
  /**
   * May contain the placeholders for the state's terms. It is also the noun of the default labels
   * if `noun` is missing, and `areasToView` returns it, so two areas with the same label would
   * merge there into one.
   */
  label: string;
  /**
   * Passed on as written: placeholders are replaced in labels, not here.
   */
  description: string;
  /** The noun in the labels of its permissions, if it differs from the area's label. */
  noun?: string;
  /**
   * A usual action opens its one method on all of these paths. Without this list, an action opens
   * only what its `also` or `only` names, as `update` of `notebook.settings` does.
   */
  services?: readonly string[];
  /**
   * The order of the keys is the order of the permissions in the result. A key that overrides one
   * from `...four` keeps its place, so `{ ...four, view: hidden }` still begins with `view`.
   */
  actions: Readonly<Record<string, Action>>;
}

/**
 * Keeps the default label and services: a role that has the hidden `facility.facilities.view` can
 * still call `find` on `rooms`. Several areas share this object, so a change to it would reach all
 * of them.
 */
const hidden = { isHidden: true };
/**
 * Has to be spread before the exceptions, because a later key wins. It replaces the whole action
 * and merges nothing: an exception that needs both a label and `also` must state both.
 */
const four = { view: {}, create: {}, update: {}, delete: {} };
/**
 * Leaves out `viewPrivate`, which has to be named wherever it is allowed, as for `residents` and
 * `facility-users`.
 */
const all: readonly Method[] = ['create', 'delete', 'find', 'update'];
/**
 * Builds services that can only be read: `found('resident-log-types')` gives `{
 * 'resident-log-types': ['find'] }`. In `also`, it lets those who view an area read paths that the
 * area doesn't list itself.
 */
const found = (...paths: string[]): Services => Object.fromEntries(paths.map((path) => [path, ['find']]));

/** `{MAR}` and `{Medication Administration Record}` are replaced by the terms of the facility's state. */
const areas = {
  'verimo.admin': {
    label: 'Verimo Admin',
    description: 'Verimo Admin Permissions',
    actions: {
      adminPage: { label: 'Basic access to the admin page', only: found('verimo-admin') },
      manageFacilitiesAndOrganizations: {
        label: 'Create, modify, delete facilities, organizations, and users',
        only: { 'verimo-admin': ['create', 'update'] },
      },
    },
  },
  'general.tasks': {
    label: 'General Tasks',
    description: 'Access to general tasks.',
    actions: { view: hidden, create: hidden, update: hidden, delete: hidden },
  },
  'resident.reportConfigs': {
    label: 'Resident Reports',
    description: 'Grants users access to view, create, update, or delete, resident reports',
    services: ['resident-reports'],
    actions: four,
  },
  'resident.residents': {
    label: 'Resident Information',
    description: 'Access to resident facesheet info such as name, date of birth, ambulatory status, room number, etc.',
    noun: 'Resident General Info',
    services: ['resident-insurances', 'resident-pharmacies', 'residents'],
    actions: {
      view: {},
      viewPrivate: {
        label: 'View Resident SSN',
        only: { 'resident-insurances': ['find'], residents: ['find', 'viewPrivate'] },
      },
      create: { label: 'Add Residents' },
      // what is updated includes insurance
      update: { label: 'Update Resident Info', also: { 'resident-insurances': ['create', 'delete', 'update'] } },
      delete: { label: 'Delete Residents', isHidden: true },
    },
  },
  'resident.medical': {
    label: 'Medical Information',
    description: 'Access to resident diagnoses, allergies, medical history, etc.',
    noun: 'Resident Medical Info',
    services: ['allergies', 'diagnoses', 'medical-events', 'medical-histories', 'resident-diets'],
    actions: { ...four, create: { label: 'Add Resident Medical Info' } },
  },
  'resident.contacts': {
    label: 'Resident Contacts',
    description: 'Access to resident "Friends and Family" contacts.',
    services: ['resident-contact-phones', 'resident-contacts'],
    actions: four,
  },
  'resident.groups': {
    label: 'Resident Groups',
    description: 'Access to manage resident groups.',
    services: ['resident-group-members', 'resident-groups'],
    actions: four,
  },
  'resident.appointments': {
    label: 'Resident Appointments',
    description: 'Access to manage resident appointments.',
    services: ['appointments'],
    actions: four,
  },
  'medication.tasks': {
    label: '{Medication Administration Record}s ({MAR})',
    description: 'Access to records related to medication passes; i.e. medication tasks, omissions, and destructions.',
    noun: '{MAR} Records',
    services: [
      'medication-mars',
      'medication-task-amounts',
      'medication-tasks',
      'omitted-amounts',
      'omitted-medications',
    ],
    actions: {
      view: {},
      create: {
        label: 'Prep, Give, & Omit Medication Tasks',
        only: {
          'medication-mars': ['create'],
          'medication-tasks': ['create', 'update'],
          'medication-task-amounts': ['create', 'update'],
          'omitted-amounts': ['create', 'update'],
          'omitted-medications': ['create', 'update'],
        },
      },
      update: { only: { 'medication-mars': ['update'] } },
      overrideAmounts: { label: 'Override Amounts' },
      overrideTimeRestrictions: { label: 'Override Time Restrictions' },
      delete: { label: 'Undo Prep, Give, & Omit Medication Tasks', only: { 'medication-tasks': ['update'] } },
    },
  },
  'medication.prn': {
    label: 'PRN Medications',
    description: "Access to view PRN's, give PRN's and update PRN records.",
    services: ['prn-amounts', 'prns'],
    actions: {
      view: {},
      create: { label: 'Give PRN Medications' },
      update: { label: 'Provide PRN Response' },
      overrideAmounts: { label: 'Override Amounts' },
      delete: { label: 'Delete PRN Records' },
    },
  },
  'medication.orders': {
    label: 'Ordering Medications',
    description: 'Access to features around ordering medications.',
    noun: 'Ordered Medications',
    services: ['medication-order-items', 'medication-orders'],
    actions: {
      view: {},
      create: { label: 'Order Medications' },
      update: { label: 'Update Medication Order Status' },
      delete: { label: 'Delete Medication Orders' },
      flag: { label: 'Flag Medications for Ordering' },
    },
  },
  'medication.medications': {
    label: 'Medications',
    description: 'Access to resident medications.',
    services: ['medication-schedules', 'medications'],
    actions: {
      ...four,
      view: {
        also: found(
          'medication-inventory-items',
          'medication-inventory-movements',
          'pharmacy-api-messages',
          'proposed-changes',
        ),
      },
    },
  },
  'medication.inventory': {
    label: 'Medication Inventory',
    description: 'Access to "centrally stored" information about medications.',
    services: ['medication-inventory-items'],
    actions: {
      view: { label: 'View Centrally Stored Meds List', isHidden: true },
      create: { label: 'Add Medication Inventory' },
      update: { also: { 'pharmacy-api-messages': ['update'], 'proposed-changes': ['update'] } },
      delete: {},
    },
  },
  'medication.destructions': {
    label: 'Medication Destructions',
    description: 'Access to medication destructions.',
    services: ['medication-destruction-items', 'medication-destructions'],
    actions: {
      view: {},
      // whoever gathers what has to be destroyed also destroys it
      create: { label: 'Destroy Medications', also: { 'medication-destructions': ['create', 'update'] } },
      update: { label: 'Witness Medication Destructions' },
      delete: {},
    },
  },
  'medication.narcotic': {
    label: 'Narcotic Count',
    description: 'Access to features related to narcotic counts.',
    noun: 'Narcotic Counts',
    services: ['medication-inventory-item-counts'],
    actions: {
      view: {},
      create: { label: 'Count Narcotics' },
      update: { label: 'Witness Narcotic Counts' },
      resolve: {
        label: 'Resolve Narcotic Count Discrepancies',
        only: { 'medication-inventory-item-counts': ['update'] },
      },
      delete: {},
    },
  },
  'care.tasks': {
    label: 'Careplan Tasks',
    description: 'Access to resident careplan tasks.',
    noun: 'Care Tasks',
    services: ['care-tasks'],
    // tasks follow from the items of a care plan
    actions: { view: {}, create: hidden, update: { label: 'Sign-off on Care Tasks' }, delete: hidden },
  },
  'care.items': {
    label: 'Careplan Items',
    description: 'Access to resident careplan items.',
    services: ['care-plan-item-schedules', 'care-plan-items'],
    actions: { view: {}, create: { label: 'Add Care Tasks' }, update: { label: 'Edit Care Tasks' }, delete: hidden },
  },
  'notebook.settings': {
    label: 'Notebook Settings',
    description: 'Access to various settings for notebook features. e.g. managing log visibility.',
    actions: {
      view: hidden,
      create: hidden,
      update: { only: { 'resident-log-types': ['create', 'delete'] } },
      delete: hidden,
    },
  },
  'notebook.logs': {
    label: 'Logs',
    description: 'Access to notebook logs.',
    services: [
      'activity-logs',
      'activity-residents',
      'behavior-logs',
      'behaviors',
      'blood-pressure-logs',
      'blood-sugar-logs',
      'bm-logs',
      'body-check-logs',
      'body-check-observations',
      'food-logs',
      'mood-logs',
      'oxygen-logs',
      'position-logs',
      'seizure-log-symptoms',
      'seizure-logs',
      'shift-notes',
      'shower-logs',
      'sleep-logs',
      'temperature-logs',
      'urine-logs',
      'water-logs',
      'weight-logs',
    ],
    actions: {
      ...four,
      view: { also: found('resident-log-types') },
      // a changed log sends its whole list of symptoms again
      update: { also: { 'seizure-log-symptoms': ['create', 'delete', 'update'] } },
    },
  },
  'document.documents': {
    label: 'Documents',
    description: 'Access to document management features',
    services: [
      'document-packet-documents',
      'document-packets',
      'document-participants',
      'document-template-packet-templates',
      'document-template-packets',
      'document-templates',
      'documents',
      'installed-library-collections',
    ],
    actions: {
      ...four,
      view: {
        also: found(
          'library-collection-document-template-packets',
          'library-collection-document-templates',
          'library-collections',
          'library-document-template-packet-templates',
          'library-document-template-packets',
          'library-document-templates',
        ),
      },
      update: { also: { 'library-document-template-packets': ['update'] } },
    },
  },
  'document.incidentReports': {
    label: 'Incident Reports',
    description: 'Grants users access to view, create, update, or delete incident reports',
    services: ['document-relations', 'incident-report-residents', 'incident-reports'],
    // authors complete their own reports
    actions: { ...four, create: { also: { 'incident-reports': ['create', 'update'] } } },
  },
  'document.settings': {
    label: 'Document Settings',
    description: 'Document Settings',
    actions: { shareWithAgencies: { label: 'Share document with agencies' } },
  },
  'facilityUser.facilityUsers': {
    label: 'Employee Information',
    description: 'Access to employee address, phone number, employment status, etc.',
    services: ['facility-user-phones', 'facility-users'],
    actions: {
      view: hidden,
      viewPrivate: {
        label: 'View Employee Private Information',
        only: { 'facility-users': ['find', 'viewPrivate'] },
      },
      create: {},
      // phone numbers are part of what is updated
      update: { also: { 'facility-user-phones': ['create', 'delete', 'update'] } },
      delete: hidden,
    },
  },
  'facilityUser.groups': {
    label: 'Staff Groups',
    description: 'Access to manage staff groups.',
    services: ['facility-user-group-members', 'facility-user-groups'],
    actions: { ...four, view: hidden },
  },
  'facilityUser.general': {
    label: 'General Facility User Permissions',
    description: 'General permissions for facility users.',
    actions: { overrideRecordedBy: { label: 'Override Recorded By' } },
  },
  'facility.facilities': {
    label: 'Facility Information',
    description: 'Access to facility name, licensing, contact phone numbers and rooms.',
    services: ['facilities', 'facility-phones', 'rooms'],
    actions: { ...four, view: hidden, create: { label: 'Add Rooms' } },
  },
  'facility.settings': {
    label: 'Facility Settings',
    description: 'Access to facility settings.',
    services: ['facility-settings'],
    actions: { view: hidden, create: hidden, update: {}, delete: hidden },
  },
  'facility.lists': {
    label: 'Facility Lists',
    description: 'Access to manage various facility level lists.',
    services: ['activities', 'destruction-methods', 'diets', 'symptoms'],
    actions: { ...four, view: hidden },
  },
  'facility.roles': {
    label: 'Facility Roles',
    description: "Access to the roles that control staff's ability to perform various actions.",
    services: ['facility-user-roles', 'role-permissions', 'roles'],
    // whoever creates a role also names it
    actions: { ...four, view: hidden, create: { also: { roles: ['create', 'update'] } } },
  },
  'facility.contacts': {
    label: 'Facility Contacts',
    description: 'Access to facility contacts, such as pharmacies and medical professionals.',
    services: [
      'medical-professional-phones',
      'medical-professionals',
      'pharmacies',
      'pharmacy-phones',
      'resident-medical-professionals',
    ],
    actions: four,
  },
  'communication.announcements': {
    label: 'Announcements',
    description: 'Access to announcements.',
    services: ['announcement-replies', 'announcements'],
    actions: {
      ...four,
      view: {
        only: {
          acknowledgements: ['find', 'update'],
          'announcement-recipients': ['create', 'find'],
          'announcement-replies': all,
          announcements: ['find'],
        },
      },
    },
  },
} satisfies Record<string, Area>;

/**
 * `satisfies` checks the table against `Area` but keeps its exact keys. An annotation would widen
 * them to `string`, and `PermissionId` would then accept any two words with a dot between them.
 */
type Areas = typeof areas;
/**
 * Pairs each area with its own actions only: `medication.orders.flag` is an id,
 * `resident.groups.flag` is not. The mapped type holds one union of ids per area, and the index at
 * its end merges them into one. A new action in the table extends the type by itself.
 */
export type PermissionId = {
  [Name in keyof Areas]: `${Name}.${keyof Areas[Name]['actions'] & string}`;
}[keyof Areas];

/** A group contains the areas whose names begin with its key. */
const groups = {
  verimo: { label: 'Verimo Admin Permissions', icon: 'shield-lock', isHidden: true },
  general: { label: 'General Permissions', icon: 'shield-lock', isHidden: true },
  resident: { label: 'Resident Permissions', icon: 'account-multiple' },
  medication: { label: 'Medication Permissions', icon: 'pill-check' },
  care: { label: 'Care Permissions', icon: 'healing-check' },
  notebook: { label: 'Notebook Permissions', icon: 'wallet' },
  document: { label: 'Document Permissions', icon: 'file-document' },
  facilityUser: { label: 'User Permissions', icon: 'face-man' },
  facility: { label: 'Facility Permissions', icon: 'office-building-cog' },
  communication: { label: 'Communication Permissions', icon: 'chat-processing' },
} as const;

/**
 * An `Action` with its defaults filled in.
 */
export interface PermissionDefinition {
  id: PermissionId;
  /**
   * As `definition` returns it, the label may still contain placeholders; `getPermissionGroups`
   * replaces them.
   */
  label: string;
  /**
   * Hidden permissions stay in the result, so whoever displays the list has to leave them out.
   * `areasToView` needs them, because a role may have been granted one.
   */
  isHidden: boolean;
  /**
   * Empty if the permission opens no service, as for `medication.orders.flag`. For an action with
   * `only`, this is the very object from the table, so it must not be changed.
   */
  services: Services;
}
/**
 * One area of the table. Its key is not kept here; only the ids of its permissions still show it.
 */
export interface PermissionSubGroup {
  label: string;
  description: string;
  permissions: PermissionDefinition[];
}
export interface PermissionGroup {
  label: string;
  /**
   * A union of the icons that `groups` uses, thanks to its `as const`.
   */
  icon: (typeof groups)[keyof typeof groups]['icon'];
  /**
   * Concerns the group alone: its permissions keep their own flags, and neither is derived from
   * the other.
   */
  isHidden: boolean;
  subGroups: PermissionSubGroup[];
}

/**
 * The actions whose label and method follow from their name. Only `view` differs from its method,
 * `find`. Any other action finds nothing here, and `definition` relies on that to tell the special
 * ones apart.
 */
const usual: Readonly<Record<string, { word: string; method: Method }>> = {
  view: { word: 'View', method: 'find' },
  create: { word: 'Create', method: 'create' },
  update: { word: 'Update', method: 'update' },
  delete: { word: 'Delete', method: 'delete' },
};

/**
 * Turns one action of an area into a permission. For `resident.groups` and `view`, the id is
 * `resident.groups.view`, the label "View Resident Groups", and both services of the area get
 * `['find']`.
 */
function definition(name: string, area: Area, action: string): PermissionDefinition {
  // The `!` holds because the caller takes the names from the keys of the same `actions`.
  const { label, isHidden = false, also, only } = area.actions[action]!;
  const regular = usual[action];
  // Pairs of a path and its methods, for `Object.fromEntries`. A special action such as
  // `overrideAmounts` gets none, even though its area has services, because no method follows from
  // its name.
  const ofArea = regular ? (area.services ?? []).map((path) => [path, [regular.method]]) : [];
  // `also` is spread last and replaces the methods of a path instead of adding to them, so it has
  // to repeat the usual one. Creating in `medication.destructions` starts with `['create']` for
  // both services; `also` then sets `medication-destructions` to `['create', 'update']`, while
  // `medication-destruction-items` keeps `['create']`. With `only`, neither the area's services
  // nor `also` count.
  return {
    id: `${name}.${action}` as PermissionId,
    label: label ?? `${regular?.word} ${area.noun ?? area.label}`,
    isHidden,
    services: only ?? { ...Object.fromEntries(ofArea), ...also },
  };
}

/** What a state calls the medication administration record. */
interface MarLabel {
  /**
   * In the singular, because the label in the table adds the "s" itself.
   */
  name: string;
  abbreviation: string;
}

/** All permissions in the order of the role page, with the terms of the facility's state. */
export function getPermissionGroups(options?: { stateConfig?: { mar?: { label: MarLabel } } }): PermissionGroup[] {
  // The general terms apply if the options, the state's configuration or its `mar` is missing.
  // Name and abbreviation come as a pair, so the terms of two states can't mix.
  const mar = options?.stateConfig?.mar?.label ?? { name: 'Medication Administration Record', abbreviation: 'MAR' };
  // With a text as its pattern, `replace` changes the first match only, so a label can contain
  // each placeholder once. With the terms "Medication Observation Record" and "MOR", the label of
  // `medication.tasks` becomes "Medication Observation Records (MOR)". Labels without placeholders
  // pass unchanged.
  const named = (text: string) =>
    text.replace('{Medication Administration Record}', mar.name).replace('{MAR}', mar.abbreviation);

  // Groups follow the order of `groups`, and areas that of the table. The default for `isHidden`
  // stands before the spread, so that a group can override it. The dot in the prefix matters:
  // without it, `facility` would also collect the areas of `facilityUser`. Groups, areas and
  // permissions are new objects on each call, but the lists of methods may still be the table's
  // own.
  return Object.entries(groups).map(([key, group]) => ({
    isHidden: false,
    ...group,
    subGroups: Object.entries<Area>(areas)
      .filter(([name]) => name.startsWith(`${key}.`))
      .map(([name, area]) => ({
        label: named(area.label),
        description: area.description,
        permissions: Object.keys(area.actions)
          .map((action) => definition(name, area, action))
          .map((permission) => ({ ...permission, label: named(permission.label) })),
      })),
  }));
}

/** The areas of the role page in which a role would get to view these services, apart from those that are granted. */
export function areasToView(
  paths: readonly string[],
  granted: Readonly<Record<string, boolean>>,
  ...options: Parameters<typeof getPermissionGroups>
): string[] {
  // Hides the table of the same name: these are the finished areas, with labels in the state's
  // terms and services already worked out.
  const areas = getPermissionGroups(...options).flatMap(({ subGroups }) => subGroups);
  // Finds the area to name for one path, or `undefined` if the role can already view it or no
  // offered permission would help.
  const areaOf = (path: string) => {
    // Only `find` counts as viewing. A path that the permission doesn't list gives `undefined`,
    // which counts as no.
    const views = ({ services }: PermissionDefinition) => services[path]?.includes('find');
    // Searches all areas before any is suggested, since another area may open the same path:
    // `medication.medications.view` also covers `medication-inventory-items`. Hidden permissions
    // count here, because the role has them. An id that is missing from `granted` counts like
    // `false`.
    if (areas.some(({ permissions }) => permissions.some((one) => granted[one.id] && views(one)))) return undefined;
    // The first area in the table's order wins, and only for a permission that the role page
    // offers. For `facility-users` that is "Employee Information": its `view` is hidden, but
    // `viewPrivate` includes `find`. For `rooms` there is none, as the only permission that finds
    // them is hidden.
    return areas.find(({ permissions }) => permissions.some((one) => !one.isHidden && views(one)));
  };
  // The empty list makes `flatMap` drop paths without an area. The set keeps the first of equal
  // labels, so `allergies` and `diagnoses` give "Medical Information" once, and the result follows
  // the order of the paths.
  return [...new Set(paths.flatMap((path) => areaOf(path)?.label ?? []))];
}
