import type { LogTypeId } from '../../../core/logs/log-types';
import type { OverlayService } from '../../../ui/overlay/overlay.service';
import type { LogFormInputs, LogOf } from '../definitions/log-definition';
import { definitionOf } from '../definitions/log-definitions';

/**
 * Records or edits a log. Resolves to the saved log, or to `undefined` if the user canceled. Of activities that were
 * recorded together it is the first. A double tap opens only one form, so that no log is recorded twice.
 */
export async function openLogForm<Type extends LogTypeId>(
  overlay: OverlayService,
  type: Type,
  inputs: LogFormInputs<Type>,
) {
  const { form } = definitionOf(type);
  const load = form ?? (() => import('../forms/log.form'));
  // the steps of a separate form need the room
  const [own, size] = form ? [inputs, 'md-tall' as const] : [{ ...inputs, type }, 'md' as const];
  const saved = await overlay.showModalSingleton<LogOf<Type> | LogOf<Type>[]>(load, own, { size });
  return Array.isArray(saved) ? saved[0] : saved;
}
