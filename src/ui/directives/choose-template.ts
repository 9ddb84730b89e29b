import { computed, effect, inject, TemplateRef, ViewContainerRef } from '@angular/core';

type Template = TemplateRef<unknown> | null | undefined;

/**
 * Shows the directive's own template while the condition holds, and otherwise the other one. A template is only redrawn
 * when the choice changes.
 */
export function chooseTemplate(condition: () => boolean, otherwise: () => Template) {
  const own = inject<TemplateRef<unknown>>(TemplateRef);
  const place = inject(ViewContainerRef);
  const chosen = computed(() => (condition() ? own : otherwise()));
  effect(() => {
    const template = chosen();
    place.clear();
    if (template) place.createEmbeddedView(template);
  });
}
