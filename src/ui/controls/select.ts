import { CdkConnectedOverlay, CdkOverlayOrigin, ConnectedPosition } from '@angular/cdk/overlay';
import { NgTemplateOutlet } from '@angular/common';
import {
  afterNextRender,
  Component,
  computed,
  contentChild,
  ElementRef,
  inject,
  Injector,
  input,
  model,
  output,
  signal,
  TemplateRef,
  viewChild,
} from '@angular/core';
import { textFinder } from '../../core/matcher/contains-text';
import { breakable } from '../components/html';
import { VrmIcon } from '../components/icon';
import { Control } from './control';
import { VrmField } from './field';
import { goneFrom } from './gone-from';
import { Option } from './option';

/** Lists with more options than this have a search box, because typing two letters is faster than reading them all. */
const LONG_LIST = 10;
/** Milliseconds after which a letter begins a new word. */
const PAUSE = 1000;
/** Below the field if there is room, otherwise above it and its label. */
const PLACES: ConnectedPosition[] = [
  { originX: 'start', originY: 'bottom', overlayX: 'start', overlayY: 'top' },
  { originX: 'start', originY: 'top', overlayX: 'start', overlayY: 'bottom', panelClass: 'above' },
];
const steps: Record<string, number> = { ArrowDown: 1, ArrowUp: -1, PageDown: 8, PageUp: -8, Home: -1e4, End: 1e4 };

/** Selects one option, or several with `multiple`. Long names wrap, and long lists have a search box. */
@Component({
  selector: 'vrm-select',
  imports: [CdkConnectedOverlay, CdkOverlayOrigin, NgTemplateOutlet, VrmField, VrmIcon],
  templateUrl: './select.html',
  styleUrl: './select.css',
})
export class VrmSelect<Id = any> extends Control<any> {
  readonly value = model<any>(null);
  readonly options = input.required<readonly Option<Id>[]>();
  readonly multiple = input(false);
  /** Shows the icons and descriptions of the options. */
  readonly detailed = input(false);
  readonly placeholder = input('');
  /** The option that clears the value. Not offered if the field is required. */
  readonly noneLabel = input('Blank');
  /** Shown if the list has no options. */
  readonly noOptionsText = input('No options');
  /** A button after the last option: "New Pharmacy" */
  readonly addOption = input('');
  readonly addClicked = output();
  readonly opened = output();

  protected readonly places = PLACES;
  protected readonly breakable = breakable;
  protected readonly drawing = contentChild<TemplateRef<unknown>>('option');
  protected readonly isOpen = signal(false);
  protected readonly search = signal('');
  protected readonly active = signal(0);

  private readonly gone = goneFrom(this.options);
  /** Of several, a chosen one stays if a colleague deletes it or its resident moves out, so that it can be taken back. */
  private readonly known = computed(() => {
    const gone = this.gone(); // always read, because it only remembers what it was read with
    if (!this.multiple()) return this.options();
    const chosen = gone.filter((option) => this.isChosen(option));
    return [...this.options(), ...chosen.map((option) => ({ ...option, name: `${option.name} (no longer listed)` }))];
  });
  protected readonly chosen = computed(() => {
    const ids: readonly unknown[] = this.multiple() ? (this.value() ?? []) : [this.value()];
    return this.known().filter(({ id }) => ids.includes(id));
  });
  protected readonly names = computed(() =>
    breakable(
      this.chosen()
        .map(({ name }) => name)
        .join(', '),
    ),
  );
  protected readonly isLong = computed(() => this.options().length > LONG_LIST);
  /** Groups in the order of their first options. Options without a group come under an empty name. */
  protected readonly groups = computed(() => {
    const typed = this.search().trim();
    const fits = textFinder(typed);
    const listed = this.known().filter(({ unlisted }) => !unlisted);
    const found = listed.filter(({ name, description, keywords }) => fits([name, description, keywords].join(' ')));
    const canBeEmptied = !typed && !this.required() && !this.multiple() && listed.length > 0;
    const offered: readonly Option<Id | null>[] = canBeEmptied
      ? [{ id: null, name: this.noneLabel() }, ...found]
      : found;
    let at = 0;
    return [...new Set(offered.map(({ group = '' }) => group))].map((name) => ({
      name,
      rows: offered.filter(({ group = '' }) => group === name).map((option) => ({ option, at: at++ })),
    }));
  });
  protected readonly offered = computed(() => this.groups().flatMap(({ rows }) => rows.map(({ option }) => option)));

  /** What is typed in one go in a list without a search box. */
  private word = { text: '', at: 0 };

  private readonly injector = inject(Injector);
  private readonly trigger = viewChild.required<ElementRef<HTMLElement>>('trigger');
  private readonly list = viewChild<ElementRef<HTMLElement>>('list');
  private readonly searchField = viewChild<ElementRef<HTMLElement>>('search');

  protected open() {
    if (this.disabled() || this.isOpen()) return;
    this.search.set('');
    this.word.text = '';
    this.isOpen.set(true);
    this.opened.emit();
    const first = this.offered().findIndex((option) => this.isChosen(option));
    this.active.set(Math.max(first, 0));
    // On a phone, the keyboard would cover the list.
    const hasKeyboard = !globalThis.matchMedia?.('(pointer: coarse)').matches;
    this.afterDrawing(() => {
      ((hasKeyboard && this.searchField()) || this.list())?.nativeElement.focus({ preventScroll: true });
      this.showActive();
    });
  }

  protected close() {
    if (!this.isOpen()) return;
    this.isOpen.set(false);
    this.touch.emit();
    this.trigger().nativeElement.focus({ preventScroll: true });
  }

  protected isChosen({ id }: Option<Id | null>) {
    return this.multiple() ? !!this.value()?.includes(id) : (this.value() ?? null) === id;
  }

  protected choose(option: Option<Id | null> | undefined) {
    if (!option || option.disabled) return;
    if (!this.multiple()) {
      this.value.set(option.id);
      return this.close();
    }
    const others = (this.value() ?? []).filter((id: unknown) => id !== option.id);
    this.value.set(this.isChosen(option) ? others : [...others, option.id]);
  }

  protected filter(typed: string) {
    this.search.set(typed);
    this.active.set(0);
  }

  protected askForMore() {
    this.close();
    this.addClicked.emit();
  }

  protected press(event: KeyboardEvent) {
    const { key } = event;
    const { tagName } = event.target as HTMLElement;
    const isTyping = tagName === 'INPUT';
    if (key === 'Tab') {
      if (tagName === 'BUTTON' || !(this.addOption() || this.multiple())) this.close();
      return;
    }
    if (tagName === 'BUTTON') return;
    const before = event.timeStamp - this.word.at < PAUSE ? this.word.text : '';
    const isInWord = key === ' ' && !!before && this.startingWith(before + key).length > 0;
    if (key === 'Enter' || (key === ' ' && !isTyping && !isInWord)) this.choose(this.offered()[this.active()]);
    else if (key in steps && !(isTyping && (key === 'Home' || key === 'End'))) this.step(steps[key]!);
    else if (key.length === 1 && !isTyping && !event.ctrlKey && !event.metaKey) {
      this.word = { text: before + key.toLowerCase(), at: event.timeStamp };
      this.jumpTo(this.word.text);
    } else return;
    event.preventDefault();
  }

  private step(by: number) {
    const last = this.offered().length - 1;
    this.active.update((at) => Math.min(Math.max(at + by, 0), last));
    this.afterDrawing(() => this.showActive());
  }

  /**
   * Activates the option that starts with this word, or none: Enter must not choose another person than the one typed.
   * The same letter again and again goes through all that start with it.
   */
  private jumpTo(word: string) {
    const isRepeated = word === word[0]!.repeat(word.length);
    const fitting = this.startingWith(isRepeated ? word[0]! : word);
    const from = this.active() + (isRepeated ? 1 : 0);
    const at = fitting.find((place) => place >= from) ?? fitting[0];
    if (at === undefined) this.active.set(-1);
    else this.step(at - this.active());
  }

  private startingWith(text: string) {
    return this.offered().flatMap(({ name }, at) => (name.toLowerCase().startsWith(text) ? at : []));
  }

  private showActive() {
    this.list()?.nativeElement.querySelector('.active')?.scrollIntoView?.({ block: 'nearest' });
  }

  private afterDrawing(action: () => void) {
    afterNextRender(action, { injector: this.injector });
  }
}
