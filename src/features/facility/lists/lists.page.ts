import { Component } from '@angular/core';
import { VrmPage } from '../../../ui/components/page';
import { VrmGeneralListItemComponent } from '../../../ui/lists/general-list-item';
import { VrmNotificationButtonComponent } from '../../../ui/states/notification-button';
import { PICK_LISTS } from './pick-lists';

/** The lists that the facility keeps for its forms. */
@Component({
  selector: 'vrm-facility-lists-page',
  imports: [VrmGeneralListItemComponent, VrmNotificationButtonComponent, VrmPage],
  host: { class: 'ion-page' },
  template: `
    <vrm-page title="Lists">
      <vrm-notification-button page-action />
      <div class="column">
        <ul class="card rows">
          @for (list of lists; track list.id) {
            <li>
              <vrm-general-list-item [link]="['.', list.id]" [subtitle]="list.about" [title]="list.title" />
            </li>
          }
        </ul>
      </div>
    </vrm-page>
  `,
  styles: `
    li {
      position: relative;
    }
  `,
})
export class VrmFacilityListsPage {
  protected readonly lists = PICK_LISTS;
}
