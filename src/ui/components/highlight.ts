import { Component, computed, input } from '@angular/core';

const escapeRegExp = (text: string) => text.replace(/[.*+?^${}()|[\]\\]/g, '\\$&');

/** Cuts a text into pieces of which every second one begins a word as it was searched for. */
export function splitAtMatches(text: string, search: string, multi = false): string[] {
  const words = (multi ? search.split(' ') : [search.trim()]).filter(Boolean).map(escapeRegExp);
  // `\b` knows no "é"; a word begins where no letter or figure stands before it
  return words.length ? text.split(new RegExp(`(?<![\\p{L}\\p{N}])(${words.join('|')})`, 'giu')) : [text];
}

/** A text in which the words of a search are marked: `<span [vrmHighlight]="search()" [text]="resident.name"></span>`. */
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
  /** Each word of the search counts by itself. */
  readonly multi = input(false);
  protected readonly pieces = computed(() => splitAtMatches(this.text(), this.vrmHighlight(), this.multi()));
}
