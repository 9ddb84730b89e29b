import { v4 as uuid } from 'uuid';
import { CallParams, classOf, Service } from '../server/service';

/**
 * Creates records, and none of them twice. If a response was lost, the next attempt sends the same request id, and the
 * server returns the record that it has stored. Forms have their own id, because users may change their text before
 * they try again. For all others, the same content gets the same id.
 */
export class NewRecords {
  private readonly unanswered = new Map<string, string>();

  async create(service: Service, record: unknown, params: CallParams) {
    const content = JSON.stringify([params, record]);
    const requestId = params.requestId ?? this.unanswered.get(content) ?? uuid();
    try {
      const reply = await service.create(record, { ...params, requestId });
      this.unanswered.delete(content);
      return reply;
    } catch (error) {
      if (classOf(error) === 'timeout') this.unanswered.set(content, requestId);
      throw error;
    }
  }
}
