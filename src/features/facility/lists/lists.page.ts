import { Component } from '@angular/core';
import { VrmPage } from '../../../ui/components/page';
import { VrmGeneralListItemComponent } from '../../../ui/lists/general-list-item';
import { VrmItem } from '../../../ui/lists/item-template';
import { VrmList } from '../../../ui/lists/list';
import { VrmNotificationButtonComponent } from '../../../ui/states/notification-button';
import { PICK_LISTS } from './pick-lists';

/** The lists that the facility keeps for its forms. */
@Component({
  selector: 'vrm-facility-lists-page',
  imports: [VrmGeneralListItemComponent, VrmItem, VrmList, VrmNotificationButtonComponent, VrmPage],
  host: { class: 'ion-page' },
  template: `
    <vrm-page title="Lists">
      <vrm-notification-button page-action />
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
export class VrmFacilityListsPage {
  protected readonly lists = PICK_LISTS;
}
