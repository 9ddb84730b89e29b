import { Directive, inject, input } from '@angular/core';
import { Router } from '@angular/router';
import { OverlayService } from '../overlay/overlay.service';

/** Links a resident's name to the resident's page, also from inside a modal: `<a [vrmResidentLink]="resident.id">`. */
@Directive({
  selector: 'a[vrmResidentLink]',
  host: {
    '[attr.href]': "vrmResidentLink() ? '/residents/' + vrmResidentLink() + '/facesheet' : null",
    '(click)': 'go($event)',
  },
})
export class VrmResidentLinkDirective {
  readonly vrmResidentLink = input.required<string | null | undefined>();
  private readonly overlay = inject(OverlayService);
  private readonly router = inject(Router);

  protected go(event: MouseEvent) {
    const id = this.vrmResidentLink();
    // the browser handles clicks that open another tab or window
    if (!id || event.ctrlKey || event.metaKey || event.shiftKey) return;
    event.preventDefault();
    void this.overlay.dismissAll();
    void this.router.navigate(['/residents', id, 'facesheet']);
  }
}
