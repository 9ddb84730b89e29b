/*
 * Turns a medical professional into a general list row with a name, a subtitle and pills. It keeps
 * no state: clicks and menu choices are passed on to the parent, which decides what they do.
 */
import { Component, computed, input, output } from '@angular/core';
import { lookupValue } from '../../../core/lookups/lookups';
import type { MedicalProfessional } from '../../../data/entities/records';
import { VrmGeneralListItemComponent } from '../../../ui/lists/general-list-item';
import type { MenuOption } from '../../../ui/lists/menu-button';
import { PersonNamePipe } from '../../../ui/pipes/text-pipes';
import { VrmPillComponent } from '../../../ui/states/pill';

/** A row for a medical professional. In a resident's list it marks the primary one. */
@Component({
  selector: 'vrm-medical-professional-item',
  imports: [PersonNamePipe, VrmGeneralListItemComponent, VrmPillComponent],
  template: `
    <vrm-general-list-item
      [menuOptions]="menuOptions()"
      [subtitle]="about()"
      isName
      [title]="item() | personName"
      (itemClick)="itemClick.emit($event)"
      (menuOptionSelected)="optionSelected.emit($event)"
    >
      <ng-container row-pill>
        @if (item().isPrimary) {
          <vrm-pill text="Primary" color="primary" />
        }
        @if (item().archivedAt) {
          <vrm-pill text="Archived" color="warning" />
        }
      </ng-container>
    </vrm-general-list-item>
  `,
})
export class VrmMedicalProfessionalItemComponent<Id = string> {
  /**
   * `isPrimary` is optional, so a list that isn't about one resident can pass plain records and
   * gets no "Primary" pill.
   */
  readonly item = input.required<MedicalProfessional & { isPrimary?: boolean }>();
  /**
   * The options and `optionSelected` share the type `Id`, so a parent gets back the same kind of
   * id that it put into the menu.
   */
  readonly menuOptions = input<readonly MenuOption<Id>[]>([]);
  readonly itemClick = output<Event>();
  readonly optionSelected = output<Id>();

  protected readonly about = computed(() => {
    const { specialty, typeId } = this.item();
    // Specialty first, then type, each on its own line. The filter drops what is missing, so a
    // professional without a specialty gets the type alone and no blank line.
    return [specialty && `Specialty: ${specialty}`, lookupValue('medicalProfessionalTypes', typeId)]
      .filter(Boolean)
      .join('\n');
  });
}
