/*
 * Lists the facilities in the store as radio buttons under headings of their organizations. The
 * search text and `currentOrgOnly` narrow the list in `groups`, and the hit count for the search
 * field is derived from that. A choice goes through `pick` into the `value` model, which the
 * parent can bind, and `selected` follows it.
 */
import { Component, computed, inject, input, linkedSignal, model, signal } from '@angular/core';
import { MatRadioButton, MatRadioGroup } from '@angular/material/radio';
import { Store } from '@ngrx/store';
import { textFinder } from '../../core/matcher/contains-text';
import { CurrentFacility } from '../../store/session/current-facility';
import { FacilitiesSelectors, FacilityVM } from '../../store/facility/facilities';
import { VrmSearch } from '../lists/search';
import { AddressPipe } from '../pipes/text-pipes';

const facilityName = ({ displayName, name }: FacilityVM) => displayName || name;
/** An organization whose first facility was opened to the user just now has no name here until the next start. */
const ownerOf = ({ organizationName }: FacilityVM) => organizationName ?? 'Other Organizations';
/**
 * Both names are searched although only one is shown, so a facility with a display name can still
 * be found by its other name.
 */
const searched = ['name', 'displayName'] as const;
/**
 * Organization names count only when several organizations can be listed. Within one, they would
 * not tell its facilities apart.
 */
const searchedAcross = [...searched, 'organizationName', 'organizationDisplayName'] as const;

/** Selects one of the user's facilities, grouped by organization. */
@Component({
  selector: 'vrm-facility-picker-list',
  imports: [AddressPipe, MatRadioButton, MatRadioGroup, VrmSearch],
  template: `
    <vrm-search placeholder="Search by facility or org name" [found]="found()" [(value)]="search" />
    <mat-radio-group aria-label="Facility" [value]="selected()?.id" (change)="pick($event.value)">
      @for (group of groups(); track group.name) {
        <h2>{{ group.name }}</h2>
        @for (facility of group.facilities; track facility.id) {
          <mat-radio-button [value]="facility.id">
            <span class="name">
              {{ facility.displayName || facility.name }}
              @if (facility.id === current()?.id) {
                <span class="pill">Current</span>
              }
            </span>
            <span class="soft">{{ facility | address }}</span>
          </mat-radio-button>
        }
      } @empty {
        <p class="soft" role="status">No matches</p>
      }
    </mat-radio-group>
  `,
  styleUrl: './facility-picker-list.component.css',
})
export class FacilityPickerListComponent {
  readonly currentOrgOnly = input(true);
  /** Defaults to the current facility. */
  readonly value = model<FacilityVM>();

  private readonly facilities = inject(Store).selectSignal(FacilitiesSelectors.selectFacilityVMs);
  protected readonly current = inject(CurrentFacility).record;
  protected readonly search = signal('');
  /**
   * Marks the current facility while `value` is undefined. That default is not written back: until
   * the user picks something, a parent that reads `value` gets undefined.
   */
  protected readonly selected = linkedSignal(() => this.value() ?? this.current());
  readonly isCurrentSelected = computed(() => this.selected()?.id === this.current()?.id);

  protected readonly groups = computed(() => {
    const fits = textFinder(this.search());
    const fields = this.currentOrgOnly() ? searched : searchedAcross;
    // `filter` returns a new array, so the `sort` at the end does not reorder the array that
    // belongs to the store.
    const shown = this.facilities()
      .filter(({ orgId }) => !this.currentOrgOnly() || orgId === this.current()?.orgId)
      .filter((facility) => fits(fields.map((field) => facility[field] ?? '').join(' ')))
      .sort((a, b) => facilityName(a).localeCompare(facilityName(b)));
    // Grouping goes by name, not by `orgId`: organizations of the same name share one heading. The
    // Set keeps the names unique, which the template needs to track the groups.
    const names = [...new Set(shown.map(ownerOf))].sort();
    // `shown` is already sorted, and filtering keeps its order, so the facilities in a group are
    // sorted, too.
    return names.map((name) => ({
      name,
      facilities: shown.filter((facility) => ownerOf(facility) === name),
    }));
  });

  /**
   * Counts facilities, not headings: two groups with 3 and 2 facilities give 5.
   */
  protected readonly found = computed(() => this.groups().reduce((sum, { facilities }) => sum + facilities.length, 0));

  protected pick(id: string) {
    // The radio button holds only the id, so the whole record is looked up, in the full list and
    // not just among the search hits.
    this.value.set(this.facilities().find((facility) => facility.id === id));
  }
}
