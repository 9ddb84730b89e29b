import { Component, computed, input } from '@angular/core';

const escapeRegExp = (text: string) => text.replace(/[.*+?^${}()|[\]\\]/g, '\\$&');

/** Splits a text so that every second piece is a match for the start of a word. */
export function splitAtMatches(text: string, search: string, multi = false): string[] {
  const words = (multi ? search.split(' ') : [search.trim()]).filter(Boolean).map(escapeRegExp);
  // `\b` treats "é" as the end of a word, so this checks that no letter or digit comes before
  return words.length ? text.split(new RegExp(`(?<![\\p{L}\\p{N}])(${words.join('|')})`, 'giu')) : [text];
}

/** Marks the words of a search in a text: `<span [vrmHighlight]="search()" [text]="resident.name"></span>`. */
@Component({
  selector: '[vrmHighlight]',
  template: `
    @for (piece of pieces(); track $index) {
      @if ($odd) {
        <mark class="highlight" [textContent]="piece"></mark>
      } @else {
        <span [textContent]="piece"></span>
      }
    }
  `,
})
export class VrmHighlight {
  readonly vrmHighlight = input.required<string>();
  readonly text = input.required<string>();
  /** Marks each word of the search separately. */
  readonly multi = input(false);
  protected readonly pieces = computed(() => splitAtMatches(this.text(), this.vrmHighlight(), this.multi()));
}
