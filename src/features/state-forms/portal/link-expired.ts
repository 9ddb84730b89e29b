/*
 * A fixed notice, marked as an alert for screen readers, that tells a visitor how to get a working
 * link.
 */
import { Component } from '@angular/core';
import { VrmPlaceholder } from '../../../ui/components/placeholder';

@Component({
  selector: 'vrm-link-expired',
  imports: [VrmPlaceholder],
  template: `
    <vrm-placeholder icon="clock-outline" role="alert" title="This link has expired">
      Open the newest link from your email, or ask the facility for a new one.
    </vrm-placeholder>
  `,
})
export class VrmLinkExpired {}
