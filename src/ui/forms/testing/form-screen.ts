import { signal, Type } from '@angular/core';
import { ComponentFixture, TestBed } from '@angular/core/testing';
import { UnsavedInput } from '../../../core/device/unsaved-input';
import { FacilityTimeService } from '../../../core/time/facility-time.service';
import { RecordOf } from '../../../data/entities/records';
import { settled } from '../../../data/testing/fake-server';
import { added, startStore } from '../../../data/testing/store';
import { CurrentFacility } from '../../../store/session/current-facility';
import { PermissionService } from '../../../store/session/permission.service';
import { OverlayService } from '../../overlay/overlay.service';
import { VerimoModal } from '../../overlay/verimo-modal';

/** A facility in Los Angeles in which forms are tried. Call it before anything is injected. */
export function startForms(slices?: Parameters<typeof startStore>[0]) {
  const told = [] as string[];
  // Stays 'open' until the modal is closed, which tells a close without data (`undefined`) from no
  // close at all.
  const result = signal<unknown>('open');
  // Everything is granted except the ids in here. It is a plain set, so a later change notifies no
  // signal: fill it before the component opens.
  const denied = new Set<string>();
  /** What the user answers, and questions that they answer with the other button all the same. */
  const answers = { yes: true, no: /^$/ };
  const isGranted = (id: string) => !denied.has(id);
  // Partial: a method that isn't listed is `undefined`, and calling it throws. The methods call
  // each other through this object, so replacing `confirm` also changes `ask` and what builds on
  // it.
  const overlay: Partial<OverlayService> = {
    showToast: async (_, message) => void told.push(message),
    showAlert: async (message, options) => void told.push(`${(options as { title: string }).title}: ${message}`),
    confirm: async (message) => (told.push(message), answers.yes),
    // With `yes` true and `no` set to /Delete/, "Delete it?" resolves to false and other questions
    // to true. The question is recorded in both cases.
    ask: async (message) => (await overlay.confirm!(message)) && !answers.no.test(message),
    // The reverse of `ask`: going on takes the other button, so with `yes` true and no match in
    // `no` this resolves to false.
    mayGoOn: async (message) => (await overlay.ask!(message)) === false,
    here: () => () => true,
    confirmWhen: async (condition, message) => !condition || overlay.confirm!(message),
    // Injects only when called. Doing so while this object is built would create the test module
    // before its providers are configured.
    mayLeave: async (left) =>
      !TestBed.inject(UnsavedInput).lostWith(left).length || overlay.confirm!('Leave without saving?'),
    confirmKeyword: async (message, keyword) => (told.push(`${keyword}: ${message}`), answers.yes),
    busy: () => () => undefined,
    showErrorMessage: async (_, texts) => void told.push(texts!.message!),
  };
  const staff = signal([{ id: 'u1', name: 'Ana Ruiz' }]);
  const facility = signal<Partial<RecordOf<'facilities'>>>({ state: 'US-CA', type: 'rcfe' });
  const settings = signal<Record<string, { value: unknown }>>({});
  TestBed.configureTestingModule({
    providers: [
      { provide: OverlayService, useValue: overlay },
      { provide: VerimoModal, useValue: { close: (data: unknown) => result.set(data), nameBy: () => undefined } },
      { provide: CurrentFacility, useValue: { me: signal('u1'), record: facility, staff, settings } },
      { provide: PermissionService, useValue: { hasPermission: isGranted, hasFeatureFlags: isGranted } },
    ],
  });
  const { server, screen, store } = startStore(slices);
  // The same id as `me` and in `staff`, so the current user is also found in the store. The cast
  // hides that all other fields are absent.
  const ana = { id: 'u1', employmentStatus: 'active' } as RecordOf<'facilityUsers'>;
  store.dispatch(added('facilityUsers', [ana]));
  TestBed.inject(FacilityTimeService).setTimezone('America/Los_Angeles');
  return { server, screen, store, told, result, denied, answers, facility, settings };
}

/** Operates a form like a user: fields are found by their labels. */
export class FormScreen<T> {
  private readonly element: HTMLElement;

  private constructor(readonly fixture: ComponentFixture<T>) {
    this.element = fixture.nativeElement;
    // `document.getElementById`, which finds controls and notes, sees only elements that are
    // attached to the document.
    document.body.append(this.element);
  }

  static async open<T>(component: Type<T>, inputs: Record<string, unknown> = {}) {
    const screen = new FormScreen(TestBed.createComponent(component));
    // Inputs are set before the first wait, so required ones have a value when the template is
    // rendered.
    await screen.give(inputs);
    return screen;
  }

  async give(inputs: Record<string, unknown>) {
    for (const [name, value] of Object.entries(inputs)) this.fixture.componentRef.setInput(name, value);
    await this.stable();
  }

  /** The text of an element, without the asterisk of required fields. */
  text = (selector: string) => readable(this.element.querySelector(selector));

  field(label: string, at = 0) {
    const labels = [...this.element.querySelectorAll('label')].filter((one) => readable(one) === label);
    if (!labels[at]) throw new Error(`No field "${label}"`);
    // `control` is null where the label points to an element that isn't a native form control; its
    // `for` id still leads there. `at` counts equal labels from 0, as in the rows of a list.
    return (labels[at].control ?? document.getElementById(labels[at].htmlFor)) as HTMLInputElement;
  }

  has = (label: string) => [...this.element.querySelectorAll('label')].some((one) => readable(one) === label);

  /** The text below a field: its error, or else its hint. */
  note = (label: string, at = 0) =>
    readable(document.getElementById(this.field(label, at).getAttribute('aria-describedby')!));

  async type(label: string, value: string, at = 0) {
    const input = this.field(label, at);
    input.value = value;
    // Setting `value` by script fires no event, so both are sent by hand: first the input, then
    // the blur, which finds the new value in place.
    input.dispatchEvent(new Event('input', { bubbles: true }));
    input.dispatchEvent(new Event('blur'));
    await this.stable();
  }

  async tick(label: string, at = 0) {
    this.field(label, at).click();
    await this.stable();
  }

  /** By the name of the option, or by how it begins where a description follows. */
  async choose(label: string, option: string, at = 0) {
    await this.tick(label, at);
    // Searched in the whole document, because overlays are rendered outside the component's
    // element.
    const options = [...document.querySelectorAll<HTMLElement>('[role=option]')];
    const named = options.find((one) => readable(one) === option);
    // The exact name goes first: "Other" picks "Other" even if "Other facility" stands above it.
    // If nothing fits, this throws.
    (named ?? options.find((one) => readable(one).startsWith(option)))!.click();
    await this.stable();
  }

  /** The text of all options of a list. */
  async options(label: string) {
    await this.tick(label);
    const text = [...document.querySelectorAll('[role=option]')].map(readable).join('\n');
    // Closes the list again; its options would otherwise still be found by the next `choose` or
    // `options`.
    document.querySelector<HTMLElement>('.cdk-overlay-backdrop')!.click();
    await this.stable();
    return text;
  }

  async press(name: string) {
    const buttons = [...this.element.querySelectorAll('button')];
    // An `aria-label` replaces the text as the name, so an icon button is found by its label only.
    buttons.find((one) => (one.ariaLabel ?? readable(one)) === name)!.click();
    await this.stable();
  }

  async stable() {
    // The fake server comes first, since its replies can change state that the fixture then has to
    // render.
    await settled();
    await this.fixture.whenStable();
  }
}

/**
 * " Dose *" followed by a line break becomes "Dose". Zero-width spaces are named because `\s`
 * doesn't cover them. A missing element gives an empty text.
 */
const readable = (element: Element | null) =>
  element?.textContent
    ?.replace(/[*\u200b]/g, '')
    .replace(/\s+/g, ' ')
    .trim() ?? '';
