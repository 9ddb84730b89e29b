/*
 * Builds one prompt from the notes, sends it to the `chat-bot` service as soon as the modal is
 * initialized, and then uncovers the reply with a timer. The template looks at `failure` first,
 * then takes an undefined `answer` as still waiting, and otherwise shows the text up to
 * `wordCount`. `ask` resets the first two before each request, so asking again returns to the
 * waiting text. The timer ends at the last word or when the modal is destroyed, whichever comes
 * first.
 */
import { Component, computed, DestroyRef, inject, input, OnInit, signal } from '@angular/core';
import { Store } from '@ngrx/store';
import type { DateRangeFilterValue } from '../../../core/time/date-range-filter';
import { FacilityTimeService } from '../../../core/time/facility-time.service';
import type { ShiftNote } from '../../../data/entities/records';
import { failureReason } from '../../../data/loading/failure-reason';
import { ServiceClient } from '../../../data/server/service';
import { ResidentsSelectors } from '../../../store/residents/residents';
import { VrmModalFrame } from '../../../ui/overlay/modal-frame';
import { VerimoModal } from '../../../ui/overlay/verimo-modal';
import { textFormatters } from '../../../ui/pipes/formatters';
import { summaryPrompt } from './summary-prompt';

/**
 * At 40 ms a word, 25 words appear each second, so an answer of 100 words takes about 4 seconds.
 */
const MILLISECONDS_PER_WORD = 40;

/** Asks the server how a resident is doing, according to some notes. The answer appears word by word. */
@Component({
  selector: 'vrm-notes-summary-modal',
  imports: [VrmModalFrame],
  template: `
    <vrm-modal-frame title="Notes Summary" [residentId]="residentId()" (closeClicked)="shown.close()">
      <div class="column">
        <p class="question">How is {{ name() }} doing?</p>
        @if (failure(); as reason) {
          <div class="answer" role="alert">
            <p>The notes could not be summarized. {{ reason }}</p>
            <button type="button" class="button button-outline" (click)="ask()">Ask Again</button>
          </div>
        } @else if (answer() === undefined) {
          <p class="answer soft" role="status">Reading the notes...</p>
        } @else {
          <p class="unseen" role="status">{{ answer() }}</p>
          @if (revealed(); as text) {
            <p class="answer prose-plain" aria-hidden="true">{{ text }}</p>
          }
        }
      </div>
      <button frame-action type="button" class="button button-outline" (click)="shown.close()">Close</button>
    </vrm-modal-frame>
  `,
  styleUrl: './notes-summary.modal.css',
})
export default class VrmNotesSummaryModal implements OnInit {
  readonly residentId = input.required<string>();
  readonly dateRange = input.required<DateRangeFilterValue>();
  readonly notes = input.required<readonly ShiftNote[]>();

  private readonly chatBot = inject(ServiceClient).service('chat-bot');
  private readonly destroyRef = inject(DestroyRef);
  private readonly ft = inject(FacilityTimeService);
  private readonly residents = inject(Store).selectSignal(ResidentsSelectors.selectEntities);
  protected readonly shown = inject(VerimoModal);
  /**
   * The empty object covers a resident who is not in the store, so that the formatter still gets
   * an object.
   */
  protected readonly name = computed(() => textFormatters.fullName(this.residents()[this.residentId()] ?? {}));
  protected readonly answer = signal<string | undefined>(undefined);
  protected readonly failure = signal('');
  private readonly wordCount = signal(0);
  /**
   * With the answer "She slept well" and a count of 2 this gives "She slept". Splitting and
   * joining on the same single space leaves line breaks inside the text as they were. The unseen
   * copy in the template holds the whole answer from the start, so a screen reader is not given it
   * piece by piece.
   */
  protected readonly revealed = computed(() => (this.answer() ?? '').split(' ').slice(0, this.wordCount()).join(' '));
  private timer?: ReturnType<typeof setInterval>;

  constructor() {
    // Clearing is harmless when no timer was ever started.
    this.destroyRef.onDestroy(() => clearInterval(this.timer));
  }

  ngOnInit() {
    // Required inputs cannot be read in the constructor yet, so the first request waits until
    // here.
    void this.ask();
  }

  protected async ask() {
    this.failure.set('');
    this.answer.set(undefined);
    // A note without text keeps its place in the list as an empty entry.
    const texts = this.notes().map(({ notes }) => notes ?? '');
    // The year comes from the facility's clock and decides whether a preset can be worded relative
    // to this year.
    const query = summaryPrompt(this.name(), texts, this.dateRange(), this.ft.createDate().year);
    try {
      const answer = await this.chatBot.find({ query: { query }, userAction: '[Notes Summary Modal] Ask' });
      // Throwing here leads an unusable reply into the same `catch` as a failed request, so both
      // offer Ask Again.
      if (!answer || typeof answer !== 'string') throw new Error('The answer was empty');
      this.answer.set(answer);
      this.reveal(answer.split(' ').length);
    } catch (error) {
      this.failure.set(failureReason(error));
    }
  }

  private reveal(count: number) {
    // The reply can arrive after the modal was closed. The cleanup has already run by then and
    // would not stop a timer started now.
    if (this.destroyRef.destroyed) return;
    this.wordCount.set(0);
    this.timer = setInterval(() => {
      this.wordCount.update((words) => words + 1);
      // The count is at least 1, since splitting a text gives at least one part. Three words end
      // the timer on its third tick, after about 120 ms.
      if (this.wordCount() >= count) clearInterval(this.timer);
    }, MILLISECONDS_PER_WORD);
  }
}
