/*
 * Replaces the texts that Angular has rendered, as a translating browser does, then changes the
 * signals and checks that the page shows the new values. Upper case stands for translated, so each
 * expected text also tells which parts were written anew. Every way of replacing goes through the
 * same steps.
 */
import { Component, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { keepTranslationsCurrent } from './translated-texts';

@Component({
  template: `
    <p>
      {{ name() }}
      @if (room()) {
        Room {{ room() }}
      }
    </p>
    <ul>
      @for (dose of doses(); track dose) {
        {{ dose }},
      }
    </ul>
  `,
})
class Round {
  readonly name = signal('Harold');
  readonly room = signal('104');
  readonly doses = signal(['5 mg', '10 mg']);
}

const inFont = (text: Text) => {
  const font = document.createElement('font');
  font.append(document.createElement('font'));
  font.firstElementChild!.append(text.data.toUpperCase());
  return font;
};
/** Ways in which browsers replace texts. */
const translators: Record<string, (text: Text) => void> = {
  'fonts at once': (text) => text.parentNode!.replaceChild(inFont(text), text),
  'fonts, then removes the texts': (text) => {
    text.before(inFont(text));
    text.parentNode!.removeChild(text);
  },
  'other texts': (text) => {
    // Read before the removal, because a removed node has neither parent nor sibling.
    const { parentNode, nextSibling } = text;
    parentNode!.removeChild(text);
    parentNode!.insertBefore(document.createTextNode(text.data.toUpperCase()), nextSibling);
  },
};

describe('a translated page', () => {
  // Called while the tests are being collected, so before any of them creates a component.
  keepTranslationsCurrent();

  it.each(Object.entries(translators))('shows what is written there later: %s', async (_, translate) => {
    const fixture = TestBed.createComponent(Round);
    const page: HTMLElement = fixture.nativeElement;
    document.body.append(page);
    const round = fixture.componentInstance;
    const shown = async () => {
      await fixture.whenStable();
      await Promise.resolve();
      return page.textContent.replace(/\s+/g, ' ').trim();
    };
    const translateAll = async () => {
      const walker = document.createTreeWalker(page, NodeFilter.SHOW_TEXT);
      // Collected first, because replacing nodes during the walk would take the walker's current
      // node out of the page.
      const texts: Text[] = [];
      while (walker.nextNode()) texts.push(walker.currentNode as Text);
      texts.filter(({ data }) => /[a-z]/.test(data)).forEach(translate);
      await Promise.resolve();
    };

    await shown();
    await translateAll();
    expect(await shown()).toBe('HAROLD ROOM 104 5 MG, 10 MG,');
    round.name.set('Cornelius');
    // Only the name has changed, so the other texts stay translated.
    expect(await shown()).toBe('Cornelius ROOM 104 5 MG, 10 MG,');
    await translateAll();
    round.name.set('Mae');
    round.room.set('');
    round.doses.set(['1 mg', '10 mg']);
    // The room's block is gone along with its translated text. Rows are tracked by their value, so
    // "10 mg" keeps its translated row while "1 mg" gets a new one.
    expect(await shown()).toBe('Mae 1 mg, 10 MG,');
    await translateAll();
    round.room.set('7');
    round.doses.set(['10 mg', '1 mg', '2 mg']);
    // Compared in lower case: what counts here is content and order after a row has moved, not
    // which texts are still translated.
    expect((await shown()).toLowerCase()).toBe('mae room 7 10 mg, 1 mg, 2 mg,');
    page.remove();
  });
});
