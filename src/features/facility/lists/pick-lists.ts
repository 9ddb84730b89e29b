import type { Selector } from '@ngrx/store';
import type { Action } from '@ngrx/store';
import type { PermissionId } from '../../../core/permissions/permissions';
import type { RequestParams } from '../../../data/requests/requests';
import { ActivitiesListPageActions, ActivitiesSelectors } from '../../../store/logs/activities';
import { SymptomsListPageActions, SymptomsSelectors } from '../../../store/logs/symptoms';
import {
  DestructionMethodsListPageActions,
  DestructionMethodsSelectors,
} from '../../../store/medication-administration/destructions';
import { DietsListPageActions, DietsSelectors } from '../../../store/residents/resident-records';

/** An entry of any list, with the fields that some of them have. */
export interface Entry {
  id: string;
  name: string;
  description?: string | null;
  notes?: string | null;
  type?: 'activity' | 'outing';
  archived?: boolean;
}

/** Who follows which diet is medical information. The diets themselves are not. */
export const seesResidentDiets = 'resident.medical.view';

export type ListId = 'destruction-methods' | 'symptoms' | 'activities' | 'diets';

/** One of the lists that staff choose from. Each row makes its card, its page and its URL. */
export interface PickList {
  id: ListId;
  /** On its card. */
  title: string;
  about: string;
  /** Above its page, and in the browser's tab. */
  heading: string;
  tabTitle: string;
  /** "There are no diets for this facility!" */
  emptyTitle: string;
  /** "a diet": what the + button adds. */
  one: string;
  entries: Selector<object, readonly Entry[]>;
  /** Lists without it come with the start of the app. `may` says whether the user has a permission. */
  load?: (may: (permission: PermissionId) => boolean) => readonly (Action & { params?: RequestParams })[];
  /** What becomes of records that name a deleted entry. */
  deletion: { title: string; message: string; event(payload: { id: string }): Action };
}

export const PICK_LISTS: readonly PickList[] = [
  {
    id: 'destruction-methods',
    title: 'Medication Destruction Methods',
    about: 'A list of acceptable destruction methods to be used when destroying medications.',
    heading: 'Medication Destruction Methods',
    tabTitle: 'Destruction Methods List',
    emptyTitle: 'There are no destruction methods!',
    one: 'a destruction method',
    entries: DestructionMethodsSelectors.selectAll,
    deletion: {
      title: 'Delete destruction method?',
      message:
        'The destruction method will be deleted, but existing destruction records will continue to show it as the method of destruction.',
      event: DestructionMethodsListPageActions.deleteDestructionMethod,
    },
  },
  {
    id: 'symptoms',
    title: 'Seizure Symptoms',
    about: 'A list of symptoms one might experience during a seizure and which appear on the seizure log.',
    heading: 'Seizure Symptoms',
    tabTitle: 'Symptoms List',
    emptyTitle: 'There are no seizure symptoms!',
    one: 'a symptom',
    entries: SymptomsSelectors.selectSeizureSymptoms,
    deletion: {
      title: 'Delete symptom?',
      message: 'The symptom will be deleted, but existing seizure logs will continue to count it.',
      event: SymptomsListPageActions.deleteSymptom,
    },
  },
  {
    id: 'activities',
    title: 'Activities and Outings',
    about: 'A list of activities and outings for residents to participate in.',
    heading: 'Activity and Outing List',
    tabTitle: 'Activities List',
    emptyTitle: 'There are no activities or outings for this facility!',
    one: 'an activity or outing',
    entries: ActivitiesSelectors.selectAll,
    load: () => [ActivitiesListPageActions.loadActivities()],
    deletion: {
      title: 'Delete activity?',
      message: 'The activity will be deleted, but existing activity records will continue to show it as the activity.',
      event: ActivitiesListPageActions.deleteActivity,
    },
  },
  {
    id: 'diets',
    title: 'Diets',
    about: 'A list of diets for residents to follow.',
    heading: 'Diets',
    tabTitle: 'Diets List',
    emptyTitle: 'There are no diets for this facility!',
    one: 'a diet',
    entries: DietsSelectors.selectAll,
    load: (may) => [
      DietsListPageActions.loadDiets({ params: { query: { archived: false } } }),
      ...(may(seesResidentDiets) ? [DietsListPageActions.loadResidentDiets()] : []),
    ],
    deletion: {
      title: 'Delete diet?',
      message: 'The diet will be deleted, but existing diet records will continue to show it as the diet.',
      event: DietsListPageActions.deleteDiet,
    },
  },
];
