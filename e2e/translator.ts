import type { Page } from '@playwright/test';

type Kind = 'Chrome' | 'Safari';

/**
 * Translates a page as Chrome does: it takes text nodes off the page and puts `<font>` elements there, some time after it
 * has read them, and goes on with whatever is written later. With "Safari" it puts other texts there. The words stay the
 * same, so that tests find them as always. It translates names, too, which some translators do.
 */
export const translate = (page: Page, kind: Kind = 'Chrome') => page.addInitScript(translator, kind);

function translator(kind: Kind) {
  const translations = new WeakSet<Text>();
  const kept = 'title, script, style, textarea, [contenteditable]';

  const isForeign = (text: Text) => text.data.trim() && !translations.has(text) && !text.parentElement?.closest(kept);

  function translation(data: string) {
    const text = document.createTextNode(data);
    translations.add(text);
    if (kind === 'Safari') return text;
    const [outer, inner] = [document.createElement('font'), document.createElement('font')];
    inner.append(text);
    outer.append(inner);
    return outer;
  }

  function read(root: Node) {
    const walker = document.createTreeWalker(root, NodeFilter.SHOW_TEXT);
    const texts = root instanceof Text ? [root] : [];
    while (walker.nextNode()) texts.push(walker.currentNode as Text);
    const seen = texts.filter(isForeign).map((text) => ({ text, data: text.data }));
    if (seen.length) setTimeout(() => seen.forEach(({ text, data }) => replace(text, data)), 100);
  }

  function replace(text: Text, data: string) {
    const parent = text.parentNode;
    // Safari looks again before it replaces a text, Chrome doesn't
    if (!parent || (kind === 'Safari' && text.data !== data)) return;
    const next = text.nextSibling;
    parent.removeChild(text);
    parent.insertBefore(translation(data), next);
  }

  new MutationObserver((records) => {
    for (const { type, target, addedNodes } of records) (type === 'childList' ? addedNodes : [target]).forEach(read);
  }).observe(document, { childList: true, characterData: true, subtree: true });
}
