/** Texts of the app that a translator took off the page, and what stands there in their place. */
interface Passage {
  readonly texts: readonly Text[];
  shown: readonly ChildNode[];
}

const passages = new WeakMap<Node, Passage>();
/** Since the last changes were looked at. */
const removedByApp = new Set<Node>();
/** Texts that changed on the page itself: a translation that arrives afterwards may be that of the earlier text. */
const changed = new WeakSet<Node>();

const isText = (node: Node): node is Text => node.nodeType === Node.TEXT_NODE;
const isFont = (node: Node | undefined) => node?.nodeName === 'FONT';

const isTranslated = ({ addedNodes, removedNodes, target }: MutationRecord) =>
  removedNodes.length > 0 &&
  // whoever sets `textContent` adds and removes texts at once
  (!addedNodes.length || isFont(addedNodes[0])) &&
  [...removedNodes].some((node) => isText(node) && !node.parentNode && !removedByApp.has(node)) &&
  // the text editor moves its own texts
  !(target as HTMLElement).isContentEditable;

const observer = new MutationObserver((records) => {
  for (const { type, target, oldValue } of records) {
    if (type !== 'characterData') continue;
    const passage = passages.get(target);
    if (passage && !target.parentNode) showAgain(passage);
    else if (oldValue?.trim()) changed.add(target);
  }
  const changes = new Map<Node, MutationRecord[]>();
  for (const record of records) if (isTranslated(record)) changes.set(record.target, []);
  if (changes.size) for (const record of records) changes.get(record.target)?.push(record);
  changes.forEach((records, parent) => findPassages(parent, records));
  removedByApp.clear();
});

/**
 * Browsers translate a page by replacing its text nodes: Chrome by `<font>` elements, Safari by other texts. Angular goes
 * on writing into its own nodes, which are no longer there: one resident's name would stay above another's doses. So
 * whatever is written there is shown again, and the browser translates it again.
 */
export function keepTranslationsCurrent() {
  const { remove } = Text.prototype;
  Text.prototype.remove = function () {
    putBack(this); // its translation has to go, too
    removedByApp.add(this);
    remove.call(this);
  };
  const { insertBefore } = Node.prototype;
  Node.prototype.insertBefore = function <T extends Node>(node: T, next: Node | null) {
    if (next) putBack(next);
    return insertBefore.call(this, node, next) as T;
  };
  observer.observe(document, { childList: true, subtree: true });
}

function findPassages(parent: Node, records: MutationRecord[]) {
  const now = [...parent.childNodes];
  const before: Node[] = [...now];
  for (const { addedNodes, removedNodes, nextSibling } of records.reverse()) {
    for (const node of addedNodes) if (before.includes(node)) before.splice(before.indexOf(node), 1);
    before.splice(nextSibling ? before.indexOf(nextSibling) : before.length, 0, ...removedNodes);
  }
  const texts = before.filter((node) => isText(node) && !node.parentNode && !removedByApp.has(node)) as Text[];
  const translations = now.filter((node) => !before.includes(node));
  const last = Math.min(texts.length, translations.length) - 1;
  for (let at = 0; at <= last; at++) {
    // where their numbers differ, the last ones belong together
    const end = at === last ? undefined : at + 1;
    const passage: Passage = { texts: texts.slice(at, end), shown: translations.slice(at, end) };
    for (const text of passage.texts) {
      passages.set(text, passage);
      observer.observe(text, { characterData: true });
    }
    if (!isFont(translations[at])) continue;
    // costs something only where somebody translates
    observer.observe(document, { childList: true, subtree: true, characterDataOldValue: true });
    if (passage.texts.some((text) => changed.delete(text))) showAgain(passage);
  }
}

/** In new nodes: translations of earlier texts that are still on their way find no place any more. */
function showAgain(passage: Passage) {
  const texts = passage.texts.map(({ data }) => document.createTextNode(data));
  replace(passage, texts);
  passage.shown = texts;
}

function putBack(text: Node) {
  const passage = passages.get(text);
  if (!passage || text.parentNode) return;
  for (const one of passage.texts) passages.delete(one);
  replace(passage, passage.texts);
}

function replace({ shown: [first, ...others] }: Passage, texts: readonly Text[]) {
  // may have been translated itself
  putBack(first!);
  first!.replaceWith(...texts);
  for (const other of others) {
    putBack(other);
    other.remove();
  }
}
