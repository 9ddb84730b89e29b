/*
 * Shows a card for each of the facility's lists, with its title and a short description. The cards
 * link to the list's id relative to this page, which is also the path that the routes give to the
 * list's own page.
 */
import { Component } from '@angular/core';
import { VrmPage } from '../../../ui/components/page';
import { VrmGeneralListItemComponent } from '../../../ui/lists/general-list-item';
import { VrmItem } from '../../../ui/lists/item-template';
import { VrmList } from '../../../ui/lists/list';
import { PICK_LISTS } from './pick-lists';

/** The lists that the facility keeps for its forms. */
@Component({
  selector: 'vrm-facility-lists-page',
  imports: [VrmGeneralListItemComponent, VrmItem, VrmList, VrmPage],
  host: { class: 'ion-page' },
  template: `
    <vrm-page title="Lists">
      <div class="column">
        <vrm-list>
          <vrm-general-list-item
            *vrmItem="let list of lists"
            [link]="['.', list.id]"
            [subtitle]="list.about"
            [title]="list.title"
          />
        </vrm-list>
      </div>
    </vrm-page>
  `,
})
export default class VrmFacilityListsPage {
  /**
   * The same constant makes the routes, so a row added there gets both its card and its page.
   */
  protected readonly lists = PICK_LISTS;
}
