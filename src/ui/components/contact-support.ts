/*
 * Puts support's name, phone and email from the settings into one sentence, with links that call
 * or write.
 */
import { Component, input } from '@angular/core';
import { settings } from '../../core/settings';

/** Support's contact details, as part of a sentence. */
@Component({
  selector: 'vrm-contact-support',
  template: `
    {{ message() }} <b>{{ support.name }}</b> by voice or text at
    <a class="text-link" [href]="'tel:' + support.phone">{{ support.phone }}</a> or by email at
    <a class="text-link" [href]="'mailto:' + support.email">{{ support.email }}</a>
  `,
  styles: `
    a {
      white-space: nowrap;
    }
  `,
})
export class VrmContactSupport {
  /**
   * The name follows directly, so another text has to lead into it.
   */
  readonly message = input('If you have questions or concerns, please contact');
  protected readonly support = settings.support;
}
