/*
 * Adds text color, highlight, alignment and task lists to a Tiptap editor. Each extension pairs a
 * `parseHTML` with a `renderHTML`, and both must agree on the same style or data attribute, or
 * content is lost when saved HTML is loaded again. Task items also draw themselves in the editor,
 * with a live checkbox that writes its state into the document.
 */
import { Extension, Mark, mergeAttributes, Node, wrappingInputRule } from '@tiptap/core';

/**
 * Makes `setTextAlign` known to the compiler as an editor command. The command itself is added by
 * `TextAlign` below.
 */
declare module '@tiptap/core' {
  interface Commands<ReturnType> {
    textAlign: { setTextAlign(align: string): ReturnType };
  }
}

/** A mark that colors the text or what is behind it. */
const colored = (name: string, property: 'color' | 'backgroundColor', css: string) =>
  Mark.create({
    name,
    addAttributes: () => ({
      color: {
        default: null,
        // An element without this style gives an empty string, which becomes null, the same as the
        // default.
        parseHTML: (element) => element.style[property] || null,
        renderHTML: ({ color }) => (color ? { style: `${css}: ${color}` } : {}),
      },
    }),
    // Not consuming the match lets further rules look at the same element. A span with both a
    // color and a background color thus gets both marks.
    parseHTML: () => [{ style: css, consuming: false }],
    renderHTML: ({ HTMLAttributes }) => ['span', HTMLAttributes, 0],
  });
export const TextColor = colored('textColor', 'color', 'color');
export const Highlight = colored('highlight', 'backgroundColor', 'background-color');

const types = ['heading', 'paragraph'];
export const TextAlign = Extension.create({
  name: 'textAlign',
  addGlobalAttributes: () => [
    {
      types,
      attributes: {
        textAlign: {
          default: null,
          parseHTML: (element) => element.style.textAlign || null,
          renderHTML: ({ textAlign }) => (textAlign ? { style: `text-align: ${textAlign}` } : {}),
        },
      },
    },
  ],
  // `map` runs the update for both types before `some` looks at the results, so a selection with
  // headings and paragraphs is aligned as a whole. The command succeeds if one of them did.
  addCommands: () => ({
    setTextAlign:
      (textAlign) =>
      ({ commands }) =>
        types.map((type) => commands.updateAttributes(type, { textAlign })).some(Boolean),
  }),
});

export const TaskList = Node.create({
  name: 'taskList',
  group: 'block list',
  content: 'taskItem+',
  // The default priority is 50, so this rule is tried before a plain `ul` rule, which would
  // otherwise take the list as a bullet list.
  parseHTML: () => [{ tag: 'ul[data-type="taskList"]', priority: 51 }],
  renderHTML: ({ HTMLAttributes }) => ['ul', mergeAttributes(HTMLAttributes, { 'data-type': 'taskList' }), 0],
});

/** An entry with a box to tick. Entries can have lists of their own. */
export const TaskItem = Node.create({
  name: 'taskItem',
  content: 'paragraph block*',
  defining: true,
  addAttributes: () => ({
    checked: {
      default: false,
      // Data attributes are text, and "false" would count as true, hence the comparison.
      parseHTML: (element) => element.dataset['checked'] === 'true',
      renderHTML: ({ checked }) => ({ 'data-checked': checked }),
    },
  }),
  parseHTML: () => [{ tag: 'li[data-type="taskItem"]', priority: 51 }],
  // The 0 marks where the content goes, here inside the inner `div`. The checkbox exists only in
  // the editor's own view.
  renderHTML: ({ HTMLAttributes }) => ['li', mergeAttributes(HTMLAttributes, { 'data-type': 'taskItem' }), ['div', 0]],
  addKeyboardShortcuts() {
    return {
      Enter: () => this.editor.commands.splitListItem(this.name),
      Tab: () => this.editor.commands.sinkListItem(this.name),
      'Shift-Tab': () => this.editor.commands.liftListItem(this.name),
    };
  },
  addInputRules() {
    return [wrappingInputRule({ find: /^\s*\[([ x])?\]\s$/, type: this.type })];
  },
  addNodeView() {
    return ({ node, getPos, editor }) => {
      const dom = document.createElement('li');
      const box = document.createElement('input');
      const contentDOM = document.createElement('div');
      box.type = 'checkbox';
      box.ariaLabel = 'Done';
      dom.dataset['type'] = 'taskItem';
      dom.append(box, contentDOM);
      // Setting `checked` from code fires no change event, so showing a state does not dispatch
      // another transaction.
      const show = (checked: boolean) => (box.checked = checked);
      show(node.attrs['checked']);
      box.addEventListener('change', () => {
        // The position is asked for at each click, since edits above the item move it. It is
        // undefined once the item is no longer in the document.
        const at = getPos();
        if (at === undefined) return;
        editor.view.dispatch(editor.state.tr.setNodeAttribute(at, 'checked', box.checked));
      });
      return {
        dom,
        contentDOM,
        // the box belongs to the browser, not to the text
        stopEvent: ({ target }) => target === box,
        // Without this, the editor would take changes outside the text, such as those at the box,
        // for edits of the content.
        ignoreMutation: ({ target }) => !contentDOM.contains(target),
        // Returning true keeps the existing elements and only refreshes the box. For a node of
        // another type, false makes the editor build a new view.
        update(next) {
          if (next.type !== node.type) return false;
          show(next.attrs['checked']);
          return true;
        },
      };
    };
  },
});
