/*
 * Shows a fixed message that a form was not found, with two ways to the portal's overview. The
 * guard of the form route sends links without a token here, so the page loads nothing and asks for
 * no token itself.
 */
import { Component } from '@angular/core';
import { RouterLink } from '@angular/router';
import { VrmPage } from '../../../ui/components/page';
import { VrmPlaceholder } from '../../../ui/components/placeholder';

@Component({
  selector: 'vrm-document-form-public-shell-not-found',
  imports: [RouterLink, VrmPage, VrmPlaceholder],
  host: { class: 'ion-page' },
  template: `
    <vrm-page back="/documents-portal/overview" title="Form Not Found" [hasMenu]="false">
      <div class="column">
        <vrm-placeholder icon="file-document-outline" title="Form Not Found">
          The form you are looking for either does not exist or the URL is incorrect. Please go back to the
          <a class="text-link" routerLink="/documents-portal/overview">Document Portal</a> and select a document.
        </vrm-placeholder>
      </div>
    </vrm-page>
  `,
})
export default class FormNotFoundPage {}
