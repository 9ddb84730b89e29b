/*
 * Puts a message or a question in a modal and answers by closing that modal with true or false.
 * Submitting the form, with the primary button or Enter, leads to `agree`, which closes at once or
 * checks the typed keyword first. The secondary button closes with false and skips that check.
 */
import { Component, inject, input, signal } from '@angular/core';
import { form, FormField, required, submit, validate } from '@angular/forms/signals';
import { VrmError } from '../components/error';
import { breakable } from '../components/html';
import { VrmMessage } from '../components/message';
import { OverlayService } from './overlay.service';
import { VerimoModal } from './verimo-modal';

/** A message with one button, a question with two, or a question that requires a keyword before "Yes". */
@Component({
  selector: 'vrm-alert',
  imports: [FormField, VrmError, VrmMessage],
  template: `
    <form novalidate (submit)="$event.preventDefault(); agree()">
      <div class="body">
        <h2 [class.danger]="danger()">{{ title() }}</h2>
        <div class="told" [id]="shown.textId">
          @if (subtitle()) {
            <h3 [innerHTML]="breakable(subtitle())"></h3>
          }
          <vrm-message [text]="message()" />
        </div>
        @if (type() === 'confirm-keyword') {
          <p id="instruction">
            If you wish to proceed, for your safety, type <b [class.danger]="danger()">{{ keyword() }}</b> in the input
            field below, then press the <b>{{ primaryButtonText() }}</b> button. Otherwise, press
            <b>{{ secondaryButtonText() }}</b>.
          </p>
          <div class="field" [class.invalid]="typed().touched() && typed().invalid()">
            <input
              placeholder="Type the keyword here"
              aria-label="Keyword"
              aria-describedby="instruction"
              autocomplete="off"
              autocapitalize="off"
              spellcheck="false"
              [formField]="typed"
            />
          </div>
          <p [vrmError]="typed"></p>
        }
      </div>
      <footer>
        @if (type() !== 'info') {
          <button type="button" class="button button-outline" (click)="shown.close(false)">
            {{ secondaryButtonText() }}
          </button>
        }
        <button class="button" [class.button-danger]="danger()" [class.button-main]="!danger()">
          {{ primaryButtonText() }}
        </button>
      </footer>
    </form>
  `,
  styleUrl: './alert.css',
})
export class VrmAlert {
  /**
   * 'info' has no secondary button, so its only button closes with true, just as agreeing to a
   * question does.
   */
  readonly type = input<'info' | 'confirm' | 'confirm-keyword'>('info');
  readonly title = input('Alert');
  /**
   * Bound as HTML after `breakable`, unlike the title, which is plain text. Without a subtitle the
   * heading is left out.
   */
  readonly subtitle = input<string>();
  readonly message = input('');
  readonly primaryButtonText = input('Ok');
  readonly secondaryButtonText = input('Cancel');
  /**
   * Trimmed here, as the typed text is in the check, so outer spaces don't count but case does:
   * for " Delete " the user may type "Delete" but not "delete".
   */
  readonly keyword = input('', { transform: (text: string) => text.trim() });
  readonly danger = input(false);

  /**
   * A template only reaches members of its class, not imported functions.
   */
  protected readonly breakable = breakable;
  private readonly overlay = inject(OverlayService);
  protected readonly shown = inject<VerimoModal<boolean>>(VerimoModal);
  /**
   * Exists for each type, but only 'confirm-keyword' draws its field and submits it.
   */
  protected readonly typed = form(signal(''), (path) => {
    required(path);
    // Reads `keyword` inside the validator, so the check runs again when that input changes. Null
    // means that the text is valid.
    validate(path, ({ value }) =>
      value().trim() === this.keyword() ? null : { kind: 'equal', value: this.keyword() },
    );
  });

  constructor() {
    // Hands over the signal itself, since the parent's title isn't set yet in the constructor and
    // reading it would give 'Alert'.
    this.shown.nameBy(this.title);
    this.shown.describe();
  }

  protected agree() {
    if (this.type() !== 'confirm-keyword') return this.shown.close(true);
    // `submit` marks the field as touched, which brings out the invalid style, and runs the action
    // only if the keyword matches. Otherwise this modal isn't closed and the user can correct the
    // text.
    void submit(this.typed, {
      action: async () => this.shown.close(true),
      onInvalid: () => void this.overlay.showAlert('Make sure the keyword matches exactly as shown'),
    });
  }
}
