import { createActionGroup, createSelector } from '@ngrx/store';
import { entitySelectors } from '../../data/entities/slice';
import { ask, paramsProps } from '../../data/requests/requests';
import { ById, Change, New } from '../shared/payloads';
import { selectGroups } from '../medications/indexes';

export const SymptomsListPageActions = createActionGroup({
  source: 'Symptoms List Page',
  events: { 'Create Symptom': paramsProps<New<'symptoms'>>(), 'Delete Symptom': paramsProps<ById>() },
});
export const SymptomFormPageActions = createActionGroup({
  source: 'Symptom Form Page',
  events: { 'Create Symptom': paramsProps<New<'symptoms'>>(), 'Update Symptom': paramsProps<Change<'symptoms'>>() },
});

export const symptomRequests = [
  ask(SymptomsListPageActions.createSymptom).create('symptoms'),
  ask(SymptomFormPageActions.createSymptom).create('symptoms'),
  ask(SymptomFormPageActions.updateSymptom).update('symptoms'),
  ask(SymptomsListPageActions.deleteSymptom).delete('symptoms'),
];

const symptoms = entitySelectors('symptoms');
const links = entitySelectors('seizureLogSymptoms');

export const SymptomsSelectors = {
  ...symptoms,
  selectSeizureSymptoms: createSelector(symptoms.selectAll, (all) => all.filter(({ seizure }) => seizure)),
};
export const SeizureLogSymptomsSelectors = {
  ...links,
  selectSymptomsBySeizureLogId: selectGroups(links.selectAll, 'seizureLogId'),
};
