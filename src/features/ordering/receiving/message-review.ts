import { DestroyRef, inject, Injectable, signal } from '@angular/core';
import { Store } from '@ngrx/store';
import { howLeft } from '../../../core/helpers/has-left';
import { Exact } from '../../../core/doses/exact';
import type { Measurement } from '../../../core/doses/reading';
import { formatOwnStrength } from '../../../core/doses/texts';
import { sentStrengthUnit, strengthWithUnit } from '../../../core/doses/with-units';
import { lookupValue } from '../../../core/lookups/lookups';
import { FacilityTimeService } from '../../../core/time/facility-time.service';
import { keepInput, OngoingRequests } from '../../../core/device/unsaved-input';
import { outdatedBy } from '../../../data/server/service';
import { MedicationsSelectors } from '../../../store/medications/medications';
import { MedicationReceivingTableActions as events } from '../../../store/ordering/pharmacy-messages';
import { PharmacyApiMessageVM, selectPharmacyApiMessageVMs } from '../../../store/ordering/receiving';
import {
  columnOf,
  COLUMNS,
  ColumnId,
  ColumnValue,
  ColumnValues,
  dateObstacle,
  isAmount,
  ReceivingColumn,
  saysStrength,
} from './columns';
import { isFormerResident, isOpen } from './proposals';

type Message = PharmacyApiMessageVM;

/** Fields of a package that are taken over as the pharmacy sent them. */
const SENT = [
  ...(['rxNumber', 'refills', 'rxcui', 'ndc11', 'instructions', 'formId', 'daysSupply'] as const),
  ...(['amountMeasurementId', 'isOTC'] as const),
];
const CORRECTED = COLUMNS.filter(({ kind, isLink }) => kind !== 'text' && !isLink).map(({ id }) => id);
/** Long enough to type a year. */
const SAVE_AFTER = 700;

/** Whether the pharmacy hasn't said the strength, or in a way that can't be read. Then its reviewer checks or enters it. */
export const lacksStrength = ({ status, medicationInventoryItemChange: change }: Message) =>
  status === 'pending' && !!change && !saysStrength(change.changes['strength']);

/** Why a message can't be accepted, or what the reviewer has to do before. */
export function obstacleOf(
  message: Message,
  valueOf: (column: 'amount' | 'amountTypeId' | 'strength') => ColumnValue | undefined,
) {
  const { residentId, resident, pharmacyId, medicalProfessionalId, medication } = message;
  if (!message.inventoryItem) return 'This message contains no package';
  if (message.pharmacyRxStatus) return 'Nothing was delivered';
  if (message.isRepeated) return 'The pharmacy sent this package twice';
  if (isOpen(message.residentChange)) return 'Review the resident first';
  if (!residentId) return 'Choose the resident first';
  if (isFormerResident(resident)) return `This resident has ${howLeft(resident)}`;
  if (isOpen(message.pharmacyChange) || !pharmacyId) return 'Choose the pharmacy first';
  if (isOpen(message.medicalProfessionalChange)) return 'Review the prescriber first';
  if (!medicalProfessionalId) return 'Choose the prescriber first';
  // an automatic refill of it may also propose changes
  if (message.stop === 'ended') return 'This medication is discontinued';
  if (isOpen(message.medicationChange)) return 'Review the medication first';
  if (!medication) return 'Choose the medication first';
  if (!isAmount(valueOf('amount'))) return 'Enter the amount first';
  if (!valueOf('amountTypeId')) return 'Choose the amount type first';
  const strength = lacksStrength(message) ? valueOf('strength') : undefined;
  // some prescriptions have none, such as those of creams
  const isMissing = strength ? !saysStrength(strength) : lacksStrength(message) && message.prescribedStrength !== null;
  return isMissing ? 'Enter the strength first' : undefined;
}

/** The unit of the strength that the pharmacy has written: the prescription may have another one. */
const unitOf = ({ inventoryItem: item, medication, medicationChange }: Message): Measurement =>
  medicationChange?.changes['measurementId'] ?? sentStrengthUnit(item?.amountMeasurementId, medication?.measurementId);

function storedStrength(message: Message): ColumnValue {
  const { strength = null, formId } = message.inventoryItem ?? {};
  if (lacksStrength(message)) return saysStrength(strength) ? strength : (message.prescribedStrength ?? null);
  return formatOwnStrength(strengthWithUnit(strength, unitOf(message)), null, formId) || null;
}

/** What the server has. Pharmacies may send days without a time: they are those of the facility. */
function storedValue(message: Message, column: ColumnId, ft: FacilityTimeService): ColumnValue {
  const { inventoryItem: item, medication } = message;
  switch (column) {
    case 'medicationId':
      return medication?.id ?? null;
    case 'medicalProfessionalId':
    case 'pharmacyId':
      return message[column];
    case 'strength':
      return storedStrength(message);
  }
  const value = item?.[column]?.toString() || null;
  return value && columnOf(column).kind === 'date' ? ft.createDateTime(value).toUTC().toISO() : value;
}

/** Requests about one message name it, others select them. */
const selected = (messages: readonly Message[]) =>
  messages.length === 1
    ? { id: messages[0]!.id, query: {} }
    : { id: null, query: { id: { $in: messages.map(({ id }) => id) } } };

/**
 * What a reviewer has changed in the messages. It is saved shortly after, and stays on the screen whatever else changes
 * in the meantime: accepting a message sends what its row shows.
 */
@Injectable()
export class MessageReview {
  private readonly ft = inject(FacilityTimeService);
  private readonly store = inject(Store);
  private readonly messages = this.store.selectSignal(selectPharmacyApiMessageVMs);
  private readonly medications = this.store.selectSignal(MedicationsSelectors.selectEntities);
  /** By message. Once the server has a value, it is no longer kept here. */
  private readonly typed = signal<Readonly<Record<string, ColumnValues>>>({});
  private readonly unsaved = new Set<string>();
  private readonly saving = new OngoingRequests();
  private timer?: ReturnType<typeof setTimeout>;

  constructor() {
    inject(DestroyRef).onDestroy(() => this.save());
    const typed = () => this.messages().filter((one) => Object.keys(this.typedIn(one)).length > 0);
    keepInput(() => typed().length > 0, {
      finish: () => {
        // also what could not be saved when it was typed
        for (const { id } of typed()) this.unsaved.add(id);
        this.save();
        return this.saving.ended();
      },
    });
  }

  /** Once a message is accepted or rejected, its row shows what the server has. */
  private typedIn({ id, status }: Message): ColumnValues {
    return (status === 'pending' && this.typed()[id]) || {};
  }

  valueOf(message: Message, column: ColumnId): ColumnValue {
    const typed = this.typedIn(message)[column];
    return typed !== undefined ? typed : storedValue(message, column, this.ft);
  }

  /** Of a strength that is entered without one. */
  strengthUnitOf = (message: Message) => lookupValue('measurements', unitOf(message), 'abbreviation') ?? '';

  /** What the pharmacy wrote, where something else is stored: "Pharmacy: 30". */
  sentBeside(message: Message, column: ColumnId): string {
    const sent = message.medicationInventoryItemChange?.changes[column];
    const value = this.valueOf(message, column);
    if (column === 'strength')
      return !saysStrength(sent) && (value || lacksStrength(message)) ? `Pharmacy: ${sent || 'none'}` : '';
    const number = column === 'amount' ? Exact.from(sent) : undefined;
    return number && Exact.from(value)?.compare(number) !== 0 ? `Pharmacy: ${sent}` : '';
  }

  obstacleOf(message: Message) {
    const valueOf = (column: ColumnId) => this.valueOf(message, column);
    return obstacleOf(message, valueOf) ?? dateObstacle(valueOf, this.ft.timezone);
  }

  /** Messages that were accepted or rejected stay as they are. */
  set(messages: readonly Message[], column: ReceivingColumn, value: ColumnValue) {
    const open = messages.filter(({ status }) => status === 'pending');
    if (!open.length) return;
    this.keep(open, { [column.id]: value });
    if (column.isLink) return this.link(open, column, value);
    // typing goes on
    this.saveSoon(open, column.kind === 'select' || open.length > 1 ? 0 : SAVE_AFTER);
  }

  accept(messages: readonly Message[], onSuccess?: () => unknown) {
    // the corrections travel along
    for (const { id } of messages) this.unsaved.delete(id);
    const acceptedItems = messages.map((message) => ({
      proposedChangeId: message.medicationInventoryItemChange!.id,
      medicationInventoryItem: this.itemOf(message),
    }));
    const { id, query } = selected(messages);
    const items = messages.length > 1 ? 'items' : 'item';
    const params = {
      query: { ...query, $actions: [{ acceptProposedInventoryItems: { acceptedItems } }] },
      loading: `Creating inventory ${items}...`,
      toast: `Inventory ${items} created successfully!`,
      onSuccess,
      onError: () => this.saveSoon(messages),
    };
    this.store.dispatch(events.acceptPharmacyApiMessages({ id, changes: { status: 'accepted' }, params }));
  }

  private itemOf(message: Message) {
    const item = message.inventoryItem!;
    return {
      ...Object.fromEntries(SENT.map((field) => [field, item[field] ?? null])),
      ...Object.fromEntries(CORRECTED.map((column) => [column, this.valueOf(message, column)])),
      strength: strengthWithUnit(
        lacksStrength(message) ? this.valueOf(message, 'strength') : item.strength,
        unitOf(message),
      ),
      pharmacyId: message.pharmacyId,
      medicalProfessionalId: message.medicalProfessionalId,
      medicationBatchId: message.medication!.batchId,
      isCurrent: false,
      isEmpty: false,
    };
  }

  private link(messages: readonly Message[], { id: column, label }: ReceivingColumn, value: ColumnValue) {
    const medicationBatchId = this.medications()[value ?? '']?.batchId ?? null;
    const changes = { [column]: value, ...(column === 'medicationId' && { medicationBatchId }) };
    const { id, query } = selected(messages);
    const ended = this.saving.begin();
    const onComplete = () => {
      // the row then shows what the server has, also after a failure
      this.forget(messages, [column]);
      ended();
    };
    const params = { query, loading: `Changing ${label.toLowerCase()}...`, onComplete };
    this.store.dispatch(events.changePharmacyApiMessageRelation({ id, changes, params }));
  }

  private saveSoon(messages: readonly Message[], delay = SAVE_AFTER) {
    for (const { id } of messages) this.unsaved.add(id);
    clearTimeout(this.timer);
    this.timer = setTimeout(() => this.save(), delay);
  }

  /** Saves all corrections of a message together, so that none replaces another. */
  private save() {
    clearTimeout(this.timer);
    const messages = this.messages().filter(({ id, status }) => status === 'pending' && this.unsaved.has(id));
    this.unsaved.clear();
    const sent = messages.map((message) => ({ message, corrections: this.correctionsOf(message) }));
    const changes = sent.flatMap(({ message: { medicationInventoryItemChange: change }, corrections }) =>
      change && Object.keys(corrections).length
        ? { id: change.id, modifiedChanges: { ...change.modifiedChanges, ...corrections } }
        : [],
    );
    if (!changes.length) return;
    let isSaved = false;
    const onSuccess = () => (isSaved = true);
    const ended = this.saving.begin();
    const onComplete = () => {
      ended();
      if (!isSaved) return;
      for (const { message, corrections } of sent) {
        // what was typed since then is still to be saved
        const now = this.typed()[message.id] ?? {};
        this.forget(
          [message],
          CORRECTED.filter((column) => now[column] === corrections[column]),
        );
      }
    };
    // a colleague has corrected something else in the same message: both are kept
    let isOutdated = false;
    const onError = (error: unknown) => {
      isOutdated = outdatedBy(error).length > 0;
      if (isOutdated) this.saveSoon(messages);
    };
    const errorMessages = { skip: () => isOutdated };
    const params = { onSuccess, onComplete, onError, errorMessages };
    this.store.dispatch(events.updateProposedChange({ changes, params }));
  }

  private correctionsOf({ id }: Message): ColumnValues {
    const typed = Object.entries(this.typed()[id] ?? {}) as [ColumnId, ColumnValue][];
    return Object.fromEntries(
      typed.filter(
        ([column, value]) =>
          CORRECTED.includes(column) &&
          value !== '' &&
          (column !== 'amount' || isAmount(value)) &&
          (column !== 'strength' || saysStrength(value)),
      ),
    );
  }

  private keep(messages: readonly Message[], values: ColumnValues) {
    const news = messages.map(({ id }) => [id, { ...this.typed()[id], ...values }]);
    this.typed.update((typed) => ({ ...typed, ...Object.fromEntries(news) }));
  }

  private forget(messages: readonly Message[], columns: readonly ColumnId[]) {
    const news = messages.map(({ id }) => {
      const rest = Object.entries(this.typed()[id] ?? {}).filter(([column]) => !columns.includes(column as ColumnId));
      return [id, Object.fromEntries(rest)];
    });
    this.typed.update((typed) => ({ ...typed, ...Object.fromEntries(news) }));
  }
}
