/*
 * Provides the medical lists of the facesheet with their records, colors, icons and menu. The
 * records are signals from the store, already prepared by the facesheet's selectors. Opening and
 * deleting come from the base class, except that diets open in a form of their own.
 */
import { Component } from '@angular/core';
import { LookupId, lookupValue } from '../../../core/lookups/lookups';
import { Allergy, ResidentDiet } from '../../../data/entities/records';
import { VrmInfoCardComponent } from '../../../ui/cards/info-card';
import { VrmGeneralListItemComponent } from '../../../ui/lists/general-list-item';
import { VrmItem } from '../../../ui/lists/item-template';
import { VrmList } from '../../../ui/lists/list';
import type { MenuOption } from '../../../ui/lists/menu-button';
import { LookupPipe } from '../../../ui/pipes/lookup-pipes';
import { VrmCalloutComponent } from '../../../ui/states/callout';
import { PillColor, VrmPillComponent } from '../../../ui/states/pill';
import { FacesheetSelectors } from './facesheet.selectors';
import { RecordLists } from './record-lists';

/**
 * Typed by the ids of the lookup, so a new level doesn't compile until it has a color. An allergy
 * without a level has no entry here.
 */
const LEVELS: Record<LookupId<'allergyLevels'>, PillColor> = { mild: 'success', moderate: 'warning', severe: 'danger' };

/** A resident's diagnoses, allergies, medical history and diets. */
@Component({
  selector: 'vrm-medical-lists',
  imports: [
    LookupPipe,
    VrmCalloutComponent,
    VrmGeneralListItemComponent,
    VrmInfoCardComponent,
    VrmItem,
    VrmList,
    VrmPillComponent,
  ],
  templateUrl: './medical-lists.html',
  styleUrl: './record-lists.css',
})
export class VrmMedicalLists extends RecordLists {
  protected readonly diagnoses = this.store.selectSignal(FacesheetSelectors.selectFacesheetDiagnoses);
  protected readonly allergies = this.store.selectSignal(FacesheetSelectors.selectFacesheetAllergies);
  protected readonly medicalHistories = this.store.selectSignal(FacesheetSelectors.selectFacesheetMedicalHistories);
  protected readonly diets = this.store.selectSignal(FacesheetSelectors.selectFacesheetDiets);
  protected readonly levels = LEVELS;
  /**
   * The icon belongs to the type of the allergy, not to its level.
   */
  protected readonly iconOf = ({ typeId }: Allergy) => lookupValue('allergyTypes', typeId, 'icon');
  /**
   * Needs the permission to delete medical records, which is separate from the one for the
   * resident that insurances use.
   */
  protected readonly deletion: readonly MenuOption[] = [
    { id: 'delete', label: 'Delete', icon: 'delete', danger: true, permission: 'resident.medical.delete' },
  ];

  /**
   * The base's `open` can't show diets, because their form isn't one of the plain record forms.
   * Without an argument, `residentDiet` is undefined and the form adds diets.
   */
  protected openDiet(residentDiet?: ResidentDiet) {
    return this.overlay.showModal(() => import('./diet.form'), {
      residentId: this.resident().id,
      residentDiet,
    });
  }
}
