/*
 * Demonstrates the prompt of the overlay service with a radio question. The button opens it, the
 * page waits for the answer, and the frame shows that answer as JSON.
 */
import { Component, inject, signal } from '@angular/core';
import { OverlayService } from '../../../ui/overlay/overlay.service';
import { VrmDemoFrame } from './demo-frame';

/**
 * Written as HTML, with paragraphs and bold words, and passed on as one string.
 */
const MESSAGE = `
  <p>The auto-create rule is being changed from <b>Everyone</b> to <b>Optional</b>.</p>
  <p>Packets that this rule created for residents earlier can stay as they are, or Verimo can remove them automatically.</p>
  <p>Which option would you prefer?</p>`;

@Component({
  selector: 'vrm-prompt-demo-page',
  imports: [VrmDemoFrame],
  host: { class: 'ion-page' },
  template: `
    <vrm-demo-frame
      button="Open Prompt"
      title="OverlayService.Prompt()"
      [result]="jsonResult()"
      (started)="openPrompt()"
    >
      <p>
        OverlayService.prompt() can be used to display modals whose appearance and behavior are provided via options
        object.
      </p>
      <p>
        This method returns a promise that resolves to the value that the user entered into the prompt, or null if the
        user cancelled the prompt.
      </p>
    </vrm-demo-frame>
  `,
})
export default class VrmPromptDemoPage {
  private readonly overlay = inject(OverlayService);
  protected readonly jsonResult = signal('');

  protected async openPrompt() {
    // The type parameter is the type of the answer, here the value of an option. selected names
    // the option chosen at the start, so it must equal one of the values below.
    const answer = await this.overlay.prompt<string>({
      message: MESSAGE,
      config: {
        type: 'radio',
        selected: 'keep',
        options: [
          { value: 'keep', label: 'Keep existing document packets as they are' },
          { value: 'remove', label: 'Remove any document packets that were previously auto-created' },
        ],
      },
    });
    // Choosing the first option shows "keep" with its quotes, since it is JSON. A cancelled prompt
    // gives null and clears an earlier result.
    this.jsonResult.set(answer ? JSON.stringify(answer, null, 2) : '');
  }
}
