/*
 * Wraps a Tiptap editor in an Angular component. The editor is created after the first render,
 * starts from the HTML in value, and writes its HTML back on each change of the content. Since it
 * is one mutable object, a counter signal tells the toolbar and the JSON view when to look again.
 */
import {
  afterNextRender,
  Component,
  computed,
  DestroyRef,
  ElementRef,
  inject,
  model,
  signal,
  viewChild,
} from '@angular/core';
import { Editor } from '@tiptap/core';
import StarterKit from '@tiptap/starter-kit';
import { Highlight, TaskItem, TaskList, TextAlign, TextColor } from './extensions';
import { VrmTextEditorToolbarComponent } from './toolbar';

/** Text with formatting, and below it the same text as data. */
@Component({
  selector: 'vrm-text-editor',
  imports: [VrmTextEditorToolbarComponent],
  template: `
    @if (editor(); as editor) {
      <vrm-text-editor-toolbar [change]="change()" [editor]="editor" />
    }
    <div #place class="place"></div>
    <pre class="card">{{ json() }}</pre>
  `,
  styleUrl: './text-editor.css',
})
export class VrmTextEditorComponent {
  /** As HTML. */
  readonly value = model('<p>Hello World!</p>');

  private readonly place = viewChild.required<ElementRef<HTMLElement>>('place');
  protected readonly editor = signal<Editor | undefined>(undefined);
  protected readonly change = signal(0);
  /**
   * Reading the counter makes this recompute; getJSON() reads no signal, so the first result would
   * stay otherwise.
   */
  protected readonly json = computed(() => {
    this.change();
    return JSON.stringify(this.editor()?.getJSON(), null, 2);
  });

  constructor() {
    afterNextRender(() => {
      const editor = new Editor({
        element: this.place().nativeElement,
        extensions: [StarterKit, Highlight, TaskItem, TaskList, TextAlign, TextColor],
        content: this.value(),
        injectCSS: false,
        editorProps: { attributes: { role: 'textbox', 'aria-multiline': 'true', 'aria-label': 'Text' } },
        // Transactions include mere moves of the selection, which the toolbar must follow;
        // onUpdate runs only when the content changed.
        onTransaction: () => this.change.update((count) => count + 1),
        onUpdate: ({ editor }) => this.value.set(editor.getHTML()),
      });
      this.editor.set(editor);
    });
    // The editor is still undefined if the component goes before its first render.
    inject(DestroyRef).onDestroy(() => this.editor()?.destroy());
  }
}
