/*
 * Shows the text editor inside the shared demo frame; the page keeps no state and passes the
 * editor no inputs.
 */
import { Component } from '@angular/core';
import { VrmDemoFrame } from '../demo-frame';
import { VrmTextEditorComponent } from './text-editor';

@Component({
  selector: 'vrm-text-editor-demo-page',
  imports: [VrmDemoFrame, VrmTextEditorComponent],
  host: { class: 'ion-page' },
  template: `<vrm-demo-frame title="Text Editor"><vrm-text-editor /></vrm-demo-frame>`,
})
export default class VrmTextEditorDemoPage {}
