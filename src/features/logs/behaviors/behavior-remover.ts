/*
 * Asks the user, tries a plain deletion, and goes on to a second question and a forced deletion
 * only if the server refuses because of associated records. Each attempt hands its error back as a
 * value, so the flow can branch on the kind of error before the user sees a message.
 */
import { inject, Injectable } from '@angular/core';
import { counted } from '../../../core/helpers/plural';
import type { Behavior } from '../../../data/entities/records';
import { classOf, Query } from '../../../data/server/service';
import { ResidentBehaviorsPageActions } from '../../../store/logs/behaviors';
import { sender } from '../../../ui/forms/send';
import { OverlayService } from '../../../ui/overlay/overlay.service';

/** Deletes a behavior. If it has logs, they are deleted, too, after the user has typed a keyword. */
@Injectable({ providedIn: 'root' })
export class BehaviorRemover {
  private readonly overlay = inject(OverlayService);
  private readonly send = sender();

  async remove(behavior: Behavior) {
    const question =
      'The behavior and all log records associated with it will be deleted permanently. Consider archiving the ' +
      'behavior instead.';
    if (!(await this.overlay.confirm(question, { title: 'Delete this behavior?', danger: true }))) return;
    // Sent without $force, so that the server can refuse and report the logs.
    const error = await this.attempt(behavior, {});
    // Success ends here as well, because tell() does nothing without an error.
    if (!error || classOf(error) !== 'associated-records-error') return this.tell(error);

    // The number of logs comes with the error and counts as 0 if it is missing. A total of 1 reads
    // "There is", any other "There are".
    const { total = 0 } = (error as { data?: { total?: number } }).data ?? {};
    const logs = `${total === 1 ? 'is' : 'are'} ${counted(total, 'log')}`;
    const message = `There ${logs} associated with this behavior.`;
    if (await this.overlay.confirmKeyword(message, 'DELETE ALL LOGS', 'Delete behavior & logs?'))
      await this.tell(await this.attempt(behavior, { $force: true }));
  }

  /** Resolves to the error, if there was one. */
  private async attempt({ id }: Behavior, query: Query) {
    let error: unknown;
    // The usual messages are skipped because a refusal over existing logs leads to a question
    // here. Other errors are shown by tell().
    await this.send((params) => ResidentBehaviorsPageActions.deleteBehavior({ id, params: { ...params, query } }), {
      errorMessages: { skip: true },
      onError: (failure) => (error = failure),
    });
    return error;
  }

  private async tell(error: unknown) {
    const message = 'An error occurred when deleting the behavior.';
    if (error) await this.overlay.showErrorMessage(error, { message });
  }
}
