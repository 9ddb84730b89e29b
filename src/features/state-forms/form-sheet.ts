/*
 * Draws one state form for one document, either as an editor or as questions with answers.
 * ngOnInit calls the form function twice, for an item list to edit and one to read, and builds the
 * editor on the first. The computed values then lead from items to sections, from sections to
 * counts, and from counts to progress and the section list. They read the items and the editor
 * from plain fields, so none of them may be read before ngOnInit has run. Scrolling, jumps and the
 * section sheet share one index, and a clock tick or a hidden page makes the portal keep the
 * draft.
 */
import {
  afterRenderEffect,
  Component,
  computed,
  effect,
  ElementRef,
  inject,
  Injector,
  input,
  OnInit,
  output,
  runInInjectionContext,
  signal,
  untracked,
  viewChild,
  viewChildren,
} from '@angular/core';
import { NgTemplateOutlet } from '@angular/common';
import { FormField } from '@angular/forms/signals';
import { countMissingSigners } from '../../core/documents/signing';
import { FacilityTimeService } from '../../core/time/facility-time.service';
import type { DocumentVM } from '../../store/documents/document-views';
import { VrmIcon } from '../../ui/components/icon';
import { VrmHeightInputComponent } from '../../ui/controls/height-input';
import { isField, type Items } from '../../ui/forms/fields';
import { VrmFormFields } from '../../ui/forms/form-fields';
import { injectAnswerText } from '../../ui/forms/inject-answer-text';
import { VrmFormTemplate } from '../../ui/forms/form-field';
import { OverlayService } from '../../ui/overlay/overlay.service';
import { VrmAvatarComponent } from '../../ui/people/avatar';
import { FacilityDateTimePipe } from '../../ui/pipes/date-pipes';
import { LookupPipe } from '../../ui/pipes/lookup-pipes';
import { PersonNamePipe } from '../../ui/pipes/text-pipes';
import { VrmCalloutComponent } from '../../ui/states/callout';
import { VrmAnswersList } from './answers-list';
import { shownAnswers, withRecordHints } from './answers';
import { FormEditor, FormRequests } from './form-editor';
import { Answers, postalAddress, StateForm, Surroundings } from './forms/shared-fields';
import { SectionEntry, VrmSectionList, VrmSectionSheet } from './section-list';
import { countAnswers, sectionsOf } from './sections';
import { VrmSignatureList } from './sign/signature-list';

/**
 * Draws, tracks, signs and saves any of the state forms. What can't be changed is shown as questions and answers. Create
 * a new one for each document.
 */
@Component({
  selector: 'vrm-form-sheet',
  imports: [
    FacilityDateTimePipe,
    FormField,
    LookupPipe,
    NgTemplateOutlet,
    PersonNamePipe,
    VrmAnswersList,
    VrmAvatarComponent,
    VrmCalloutComponent,
    VrmFormFields,
    VrmFormTemplate,
    VrmHeightInputComponent,
    VrmIcon,
    VrmSectionList,
    VrmSignatureList,
  ],
  templateUrl: './form-sheet.html',
  styleUrl: './form-sheet.css',
  host: { '(document:visibilitychange)': 'keep()' },
})
export class VrmFormSheet implements OnInit {
  readonly document = input.required<DocumentVM>();
  readonly form = input.required<StateForm>();
  readonly around = input.required<Surroundings>();
  readonly requests = input.required<FormRequests>();
  /** The user may look at the form only. */
  readonly readOnly = input(false);
  /** The user can invite people to sign. */
  readonly canInvite = input(false);
  /** In the portal, who fills in a form signs below it, and a phone may drop the page at any time. */
  readonly inPortal = input(false);
  readonly invited = output();
  readonly signed = output();

  /**
   * Set in ngOnInit, because it is built from required inputs, which can't be read yet while the
   * class is constructed.
   */
  editor!: FormEditor;
  protected readonly address = postalAddress;
  protected readonly templates = viewChildren(VrmFormTemplate);
  /**
   * Position among the drawn parts and equally in entries, so both must keep the same order.
   */
  protected readonly current = signal(0);
  private readonly parts = viewChildren<ElementRef<HTMLElement>>('part');
  /** Tells what became of answers. The user may be anywhere in a long form. */
  private readonly news = viewChild('news', { read: ElementRef<HTMLElement> });
  private readonly preview = viewChild<ElementRef<HTMLElement>>('preview');
  private readonly injector = inject(Injector);
  /**
   * Built once. A later change of the form or around input doesn't rebuild it.
   */
  private items!: Items<Answers>;
  /** Answers that are only read don't get the reader as their author. */
  private readItems!: Items<Answers>;
  private readonly overlay = inject(OverlayService);
  private readonly text = injectAnswerText();

  /**
   * An empty list of own questions counts as reading too, since only a missing one is falsy.
   */
  protected readonly isReading = computed(() => this.readOnly() || !!this.editor.ownQuestions());
  /** The few questions that somebody answers on a form that others write. */
  protected readonly ownItems = computed(() =>
    this.readOnly() ? [] : this.items.filter((item) => isField(item) && this.editor.ownQuestions()?.includes(item.key)),
  );
  protected readonly sections = computed(() => {
    if (!this.isReading()) return sectionsOf(this.items);
    const own = new Set(this.ownItems().map((item) => isField(item) && item.key));
    // Own questions are left out here because ownItems has them already. Items that aren't fields,
    // such as headings and notes, stay.
    return sectionsOf(this.readItems.filter((item) => !isField(item) || !own.has(item.key)));
  });
  protected readonly signsBelow = computed(
    () => this.inPortal() && !this.isReading() && this.editor.signers().length > 0,
  );
  /**
   * While editing this follows the live draft, so counts and progress move with each answer. While
   * reading it comes from the document.
   */
  protected readonly answers = computed(() =>
    this.isReading() ? shownAnswers(this.readItems, this.document()) : this.editor.draft.record(),
  );
  private readonly counts = computed(() => this.sections().map(({ items }) => countAnswers(items, this.answers())));
  /**
   * Sections with 5 questions, 2 of them open, and 3 questions, none open, give all 8 and answered
   * 6.
   */
  protected readonly progress = computed(() => {
    const all = this.counts().reduce((sum, count) => sum + count.all, 0);
    return { all, answered: all - this.counts().reduce((sum, { open }) => sum + open, 0) };
  });
  /**
   * The document must have a formConfig by now, as the exclamation mark checks nothing at run
   * time.
   */
  protected readonly slots = computed(() => this.document().formConfig!.signers.length);
  /** Asked for while nobody has been invited at all, and once all who were have signed. */
  protected readonly missingSigners = computed(() => {
    const { formConfig, participants, isLocked, status } = this.document();
    const isAsked = status !== 'complete' && (isLocked || !this.editor.signers().length);
    // A locked, unfinished document gets the count, and so does an unlocked one without signers.
    // An unlocked one with a signer gives 0, as does a complete one.
    return isAsked ? countMissingSigners(formConfig, participants) : 0;
  });
  /**
   * The first entry isn't a section, so section 0 stands at index 1. With three sections and
   * signing below, the overview is 0, the sections are 1 to 3 and the signatures are 4. Otherwise
   * signatures take the first place if the form has slots.
   */
  protected readonly entries = computed((): SectionEntry[] => {
    const { signedCount } = this.document();
    const slots = this.slots();
    const overview: SectionEntry = { title: 'Overview', icon: 'file-document-outline', rest: '', isDone: false };
    const signatures: SectionEntry = {
      title: 'Signatures',
      icon: 'draw',
      rest: `${signedCount} of ${slots} signed`,
      isDone: signedCount === slots,
    };
    return [
      slots && !this.signsBelow() ? signatures : overview,
      ...this.sections().map(({ title }, at): SectionEntry => {
        // Counts are mapped from the same sections, so there is one at each index.
        const { open } = this.counts()[at]!;
        return {
          title,
          icon: open ? 'circle-outline' : 'check-circle',
          rest: open ? `${open} left` : '',
          isDone: !open,
        };
      }),
      ...(this.signsBelow() ? [signatures] : []),
    ];
  });

  constructor() {
    const { halfMinute } = inject(FacilityTimeService);
    effect(() => {
      // Reading the tick is what makes the effect run again. The rest is untracked, or else
      // signals read while keeping the draft would trigger it as well.
      halfMinute();
      untracked(() => this.inPortal() && !this.readOnly() && this.editor.keep());
    });
    // Runs once the element is in the page and again when another takes its place. Nothing happens
    // while it isn't drawn.
    afterRenderEffect(() => this.preview()?.nativeElement.scrollIntoView({ block: 'center' }));
    afterRenderEffect(() => this.news()?.nativeElement.scrollIntoView({ block: 'center' }));
    afterRenderEffect((onCleanup) => {
      const parts = this.parts().map(({ nativeElement }) => nativeElement);
      // the section at the upper third of the screen is the one that is being read
      const seen = ([...entries]: IntersectionObserverEntry[]) => {
        // The observer reports only parts whose state changed. If none of them came into the band,
        // the last section stays current.
        const found = entries.find(({ isIntersecting }) => isIntersecting);
        if (found) this.current.set(parts.indexOf(found.target as HTMLElement));
      };
      // The margins leave a band 1% high: on a screen of 900 pixels it runs from 297 to 306.
      const observer = new IntersectionObserver(seen, { rootMargin: '-33% 0px -66% 0px' });
      parts.forEach((part) => observer.observe(part));
      // A change of the parts runs the effect again, so the old observer has to go first.
      onCleanup(() => observer.disconnect());
    });
  }

  ngOnInit() {
    // The items come before the editor, which takes them. The hints need the editor's draft in
    // turn, so they get functions that are called later.
    this.items = withRecordHints(
      this.form()(this.around()),
      this.text,
      () => this.editor.draft.start(),
      () => this.document().initialFormData ?? {},
    );
    // Without a person a form may also leave items out, as the death report does with its section
    // for sending.
    this.readItems = this.form()({ ...this.around(), me: null });
    // ngOnInit has no injection context of its own, so the constructor is given one. The document
    // is passed as a signal and stays current, but requests and inPortal are passed as their
    // present values.
    this.editor = runInInjectionContext(
      this.injector,
      () => new FormEditor(this.document, this.items, this.requests(), this.inPortal()),
    );
  }

  protected goTo(at: number) {
    const part = this.parts()[at]?.nativeElement;
    part?.scrollIntoView({ block: 'start' });
    // Moves keyboard and screen reader users along too. Without preventScroll the focus could
    // scroll the page a second time.
    part?.querySelector<HTMLElement>('h2')?.focus({ preventScroll: true });
    this.current.set(at);
  }

  protected viewFile({ fileId }: DocumentVM) {
    return this.overlay.showModal(() => import('../../ui/files/file-viewer.modal'), { fileId }, { size: 'xl' });
  }

  protected keep() {
    // The browser event comes on hiding and on showing, and only hiding matters here. This
    // document is the browser's, not the input.
    if (this.inPortal() && !this.readOnly() && document.visibilityState === 'hidden') this.editor.keep();
  }

  protected async openSections() {
    const inputs = { entries: this.entries(), current: this.current() };
    const at = await this.overlay.showSheetModal<number>(VrmSectionSheet, inputs, { initialBreakpoint: 0.75 });
    // Undefined means that nothing was chosen. A plain truth test would also drop entry 0.
    if (at !== undefined) this.goTo(at);
  }

  protected async save(complete = false) {
    // Read before the wait, so that it tells whether this save began with a signature. Only a
    // successful save that did emits signed.
    const isSigning = !!this.editor.signature();
    if ((await this.editor.save({ complete })) && isSigning) this.signed.emit();
  }
}
