/*
 * Draws a titled page with a row for each record, a placeholder and an add button, and leaves the
 * work to its parent. The records come in through `records` and the loading state through
 * `loader`, so the parent has to keep the two in step. Opening a row, choosing the action from its
 * swipe or its menu, and pressing the add button only emit outputs: nothing here changes or
 * removes a record.
 */
import { Component, computed, input, output } from '@angular/core';
import type { Loader } from '../../data/loading/loader';
import type { IconName } from '../components/icon-names';
import { VrmPage } from '../components/page';
import { VrmPlaceholder } from '../components/placeholder';
import type { PermissionArea } from '../forms/record-form';
import { VrmPillComponent } from '../states/pill';
import { VrmAddButton } from './add-button';
import { VrmGeneralListItemComponent } from './general-list-item';
import { VrmItem } from './item-template';
import { VrmList } from './list';
import type { MenuOption } from './menu-button';
import { VrmSwipe } from './swipe';

/**
 * Parents may pass a richer type, and `opened` and `deleted` then hand back that same type.
 */
export interface NamedRecord {
  readonly id: string;
  readonly name: string;
  /**
   * Null for a record without one, and it goes to the row's subtitle as it is. The field isn't
   * optional, so it can't be left out.
   */
  readonly description: string | null;
  /** "3 members" */
  readonly size: string;
}

/** A page of groups, roles and the like, each with what it holds. Its content says how to add the first one. */
@Component({
  selector: 'vrm-named-records',
  imports: [
    VrmAddButton,
    VrmGeneralListItemComponent,
    VrmItem,
    VrmList,
    VrmPage,
    VrmPillComponent,
    VrmPlaceholder,
    VrmSwipe,
  ],
  template: `
    <vrm-page [title]="title()" (refreshed)="loader().refresh($event)">
      <div class="column">
        <vrm-list [loader]="loader()">
          <vrm-swipe *vrmItem="let record of records()" [options]="options()" (optionSelected)="deleted.emit(record)">
            <vrm-general-list-item
              [menuOptions]="options()"
              [subtitle]="record.description"
              [title]="record.name"
              (itemClick)="opened.emit(record)"
              (menuOptionSelected)="deleted.emit(record)"
            >
              @if (loader().state() === 'ready') {
                <vrm-pill [format]="false" [icon]="sizeIcon()" [text]="record.size" />
              }
            </vrm-general-list-item>
          </vrm-swipe>
          <vrm-placeholder [icon]="icon()" [permission]="create()" [title]="emptyTitle()"
            ><ng-content
          /></vrm-placeholder>
        </vrm-list>
      </div>
      <vrm-add-button page-floating [label]="'Add ' + one()" [permission]="create()" (click)="added.emit()" />
    </vrm-page>
  `,
  styles: `
    :host {
      display: contents;
    }
  `,
})
export class VrmNamedRecords<T extends NamedRecord> {
  readonly title = input.required<string>();
  /** "group" */
  readonly one = input.required<string>();
  readonly icon = input.required<IconName>();
  /**
   * For the pill with the record's `size`, while `icon` is for the placeholder.
   */
  readonly sizeIcon = input.required<IconName>();
  readonly emptyTitle = input.required<string>();
  /** What the menu calls the removal of a record. */
  readonly deletion = input('Delete');
  /** `resident.groups` stands for `resident.groups.create` and `resident.groups.delete`. */
  readonly permissionArea = input.required<PermissionArea>();
  /**
   * Refreshing the page calls its `refresh` with the page's event. The size pills are drawn only
   * in its state 'ready', so a row has no size in other states.
   */
  readonly loader = input.required<Loader>();
  readonly records = input.required<readonly T[]>();
  readonly added = output();
  readonly opened = output<T>();
  /**
   * Emitted from both the swipe and the menu, without looking at which option was chosen. That
   * holds as long as `options` has a single entry: a second one would end up here too.
   */
  readonly deleted = output<T>();

  /**
   * `as const` keeps the narrow type of the text instead of widening it to `string`.
   */
  protected readonly create = computed(() => `${this.permissionArea()}.create` as const);
  /**
   * One array for the swipe and the menu, so both offer the same action.
   */
  protected readonly options = computed((): readonly MenuOption[] => [
    {
      id: 'delete',
      label: this.deletion(),
      icon: 'delete',
      danger: true,
      permission: `${this.permissionArea()}.delete`,
    },
  ]);
}
