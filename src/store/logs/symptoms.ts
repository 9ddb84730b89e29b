/*
 * Defines the actions of the symptom pages and the selectors for symptoms, including the groups
 * that the seizure logs are joined with.
 */
import { createSelector } from '@ngrx/store';
import { entitySelectors } from '../../data/entities/slice';
import { selectGroups } from '../shared/indexes';
import { ask, pageEvents } from '../../data/requests/page-events';

export const SymptomsListPageActions = pageEvents('Symptoms List Page', {
  'Create Symptom': ask.create('symptoms'),
  'Delete Symptom': ask.delete('symptoms'),
});
export const SymptomFormPageActions = pageEvents('Symptom Form Page', {
  'Create Symptom': ask.create('symptoms'),
  'Update Symptom': ask.update('symptoms'),
});

const symptoms = entitySelectors('symptoms');
/**
 * These records tie symptoms to a seizure log. They are grouped by seizureLogId, and a log without
 * any has no group.
 */
const links = entitySelectors('seizureLogSymptoms');

/**
 * Adds a list of just the symptoms whose seizure flag is set.
 */
export const SymptomsSelectors = {
  ...symptoms,
  selectSeizureSymptoms: createSelector(symptoms.selectAll, (all) => all.filter(({ seizure }) => seizure)),
};
export const SeizureLogSymptomsSelectors = {
  ...links,
  selectSymptomsBySeizureLogId: selectGroups(links.selectAll, 'seizureLogId'),
};
