import { Directive, inject, input } from '@angular/core';
import { Router } from '@angular/router';
import { OverlayService } from '../overlay/overlay.service';

/** Leads from a resident's name to the resident, also out of a modal: `<a [vrmResidentLink]="resident.id">`. */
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
    // another tab or window is the browser's work
    if (!id || event.ctrlKey || event.metaKey || event.shiftKey) return;
    event.preventDefault();
    void this.overlay.dismissAll();
    void this.router.navigate(['/residents', id, 'facesheet']);
  }
}
