/*
 * Draws the formatting buttons and color inputs of the text editor from two constant tables. A
 * click starts a command chain on the editor, focuses it, lets the tool add its command and runs
 * the chain. The resulting transaction raises the counter passed in as change, and that makes the
 * pressed states be computed again.
 */
import { Component, input } from '@angular/core';
import type { ChainedCommands, Editor } from '@tiptap/core';

/**
 * run only adds a command to the chain it is given; the template adds focus() before it and the
 * final run() after it.
 */
interface Tool {
  label: string;
  run(chain: ChainedCommands): ChainedCommands;
  /** What the selection must have for the button to look pressed. */
  active?: string | object;
}

/**
 * Derives label, pressed state and command from one word: 'Center' gives the label "Text Align
 * Center" and the value 'center', both for the check and for the command.
 */
const align = (name: string): Tool => {
  const textAlign = name.toLowerCase();
  return { label: `Text Align ${name}`, active: { textAlign }, run: (chain) => chain.setTextAlign(textAlign) };
};
/**
 * Labels and group names are also the track keys of the template, so they must be unique within
 * their list. Undo and Redo have no active: their aria-pressed becomes null, which removes the
 * attribute instead of announcing them as unpressed toggles.
 */
const GROUPS: readonly { name: string; tools: readonly Tool[] }[] = [
  {
    name: 'Text',
    tools: [
      { label: 'Bold', active: 'bold', run: (chain) => chain.toggleBold() },
      { label: 'Italicize', active: 'italic', run: (chain) => chain.toggleItalic() },
      { label: 'Underline', active: 'underline', run: (chain) => chain.toggleUnderline() },
      { label: 'Strikethrough', active: 'strike', run: (chain) => chain.toggleStrike() },
      { label: 'Inline Code', active: 'code', run: (chain) => chain.toggleCode() },
      { label: 'Block Quote', active: 'blockquote', run: (chain) => chain.toggleBlockquote() },
    ],
  },
  { name: 'Text Align', tools: ['Left', 'Center', 'Right', 'Justify'].map(align) },
  {
    name: 'Lists',
    tools: [
      { label: 'Bulleted List', active: 'bulletList', run: (chain) => chain.toggleBulletList() },
      { label: 'Numbered List', active: 'orderedList', run: (chain) => chain.toggleOrderedList() },
      { label: 'Check List', active: 'taskList', run: (chain) => chain.toggleList('taskList', 'taskItem') },
    ],
  },
  {
    name: 'History',
    tools: [
      { label: 'Undo', run: (chain) => chain.undo() },
      { label: 'Redo', run: (chain) => chain.redo() },
    ],
  },
];
/**
 * The mark is the name that setMark() receives. The initial color only fills the input; text gets
 * it no sooner than a change event.
 */
const COLORS = [
  { label: 'Text Color', mark: 'textColor', initial: '#b3261e' },
  { label: 'Highlight', mark: 'highlight', initial: '#ffe58a' },
];

/** Formats the selection, and shows how it is formatted. */
@Component({
  selector: 'vrm-text-editor-toolbar',
  template: `
    @for (group of groups; track group.name) {
      <div role="group" [attr.aria-label]="group.name">
        @for (tool of group.tools; track tool.label) {
          <button
            type="button"
            class="button button-choice"
            [attr.aria-pressed]="tool.active ? isActive(tool.active) : null"
            (click)="tool.run(editor().chain().focus()).run()"
          >
            {{ tool.label }}
          </button>
        }
      </div>
    }
    <div role="group" aria-label="Colors">
      @for (color of colors; track color.mark) {
        <label>
          {{ color.label }}
          <input type="color" [value]="color.initial" (change)="paint(color.mark, $any($event.target).value)" />
        </label>
      }
    </div>
  `,
  styles: `
    :host,
    div {
      display: flex;
      flex-wrap: wrap;
      gap: var(--vrm-2);
    }
    [aria-pressed='true'] {
      border-color: var(--vrm-area-ink);
      background: var(--vrm-area-tint);
    }
    label {
      display: inline-flex;
      align-items: center;
      gap: var(--vrm-2);
      min-height: 48px;
    }
    input {
      width: 48px;
      height: 40px;
    }
  `,
})
export class VrmTextEditorToolbarComponent {
  readonly editor = input.required<Editor>();
  /** Counts the changes of the text and of the selection: the editor itself stays the same. */
  readonly change = input.required<number>();
  protected readonly groups = GROUPS;
  protected readonly colors = COLORS;

  protected isActive(what: string | object) {
    // Read only to depend on the counter: without it, nothing would tell Angular that the answer
    // of the same editor has changed.
    this.change();
    // Both branches make the same call, but isActive() has separate overloads for a name and for
    // attributes, and neither accepts the union.
    return typeof what === 'string' ? this.editor().isActive(what) : this.editor().isActive(what);
  }

  protected paint(mark: string, color: string) {
    // Choosing a color takes the focus to the input, so the chain returns it to the editor before
    // it sets the mark.
    this.editor().chain().focus().setMark(mark, { color }).run();
  }
}
