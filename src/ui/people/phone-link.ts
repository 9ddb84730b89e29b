import { Directive, input } from '@angular/core';

/** Makes a phone number callable: `<a [vrmPhone]="phone.number">{{ phone.number }}</a>` */
@Directive({
  selector: 'a[vrmPhone]',
  host: { class: 'text-link', '[attr.href]': "vrmPhone() ? 'tel:' + vrmPhone() : null" },
})
export class VrmPhoneDirective {
  readonly vrmPhone = input.required<string | null | undefined>();
}
