/*
 * Shows who takes part in the given documents and lets the user add, change or remove people.
 * Changes go through the helpers of participant-lists, which return new lists for the lists model,
 * so the parent holds the state and nothing is saved from here. The people shown, the roles on
 * offer, the proposed role and the number of missing signers are derived from the lists and the
 * documents. A search text passes from typed through a short pause to settled, which starts the
 * people search, and adding somebody clears it.
 */
import { Component, computed, effect, inject, input, linkedSignal, model, signal } from '@angular/core';
import { keepInput } from '../../../core/device/unsaved-input';
import { counted } from '../../../core/helpers/plural';
import { countMissingSigners, signerRolesOf } from '../../../core/documents/signing';
import { loaded } from '../../../core/helpers/loaded';
import { LOOKUPS_BY_ID } from '../../../core/lookups/lookups';
import type { DocumentVM } from '../../../store/documents/document-views';
import { FoundPerson, PeopleSearch } from '../../../store/documents/people-search';
import { VrmHighlight } from '../../../ui/components/highlight';
import { VrmIcon } from '../../../ui/components/icon';
import { VrmSelect } from '../../../ui/controls/select';
import { VrmGeneralListItemComponent } from '../../../ui/lists/general-list-item';
import { VrmSearch } from '../../../ui/lists/search';
import { OverlayService } from '../../../ui/overlay/overlay.service';
import { VrmAvatarComponent } from '../../../ui/people/avatar';
import { PersonNamePipe } from '../../../ui/pipes/text-pipes';
import { VrmCalloutComponent } from '../../../ui/states/callout';
import { VrmPillComponent } from '../../../ui/states/pill';
import {
  addPerson,
  changeItem,
  consolidated,
  ConsolidatedItem,
  nextRole,
  ParticipantLists,
  ParticipantPerson,
  ParticipantRole,
} from './participant-lists';
import type { ParticipantAnswers } from './participant.form';
import type { BasicIdentity } from './person.form';

/**
 * Milliseconds without typing before a search text is passed on.
 */
const PAUSE = 300;
const roleName = (role: string) =>
  `${role === 'editor' ? '' : 'Signer: '}${LOOKUPS_BY_ID.documentParticipantRoles[role]?.name}`;

/** The people of one document, or of several at once: who they are, and a search to add others. */
@Component({
  selector: 'vrm-participant-section',
  imports: [
    PersonNamePipe,
    VrmAvatarComponent,
    VrmCalloutComponent,
    VrmGeneralListItemComponent,
    VrmHighlight,
    VrmIcon,
    VrmPillComponent,
    VrmSearch,
    VrmSelect,
  ],
  templateUrl: './participant-section.html',
  styleUrl: './participant-section.css',
})
export class VrmParticipantSection {
  readonly documents = input.required<readonly DocumentVM[]>();
  readonly lists = model.required<ParticipantLists>();

  private readonly overlay = inject(OverlayService);
  private readonly people = inject(PeopleSearch);

  /**
   * A document without an entry in lists counts as having no participants. The other documents in
   * lists are left out, so sections that share one model show their own people.
   */
  protected readonly items = computed(() =>
    consolidated(Object.fromEntries(this.documents().map(({ id }) => [id, this.lists()[id] ?? []]))),
  );
  /** How many documents ask for each role, in the order of their forms. */
  private readonly asked = computed(() => {
    const counts = new Map<ParticipantRole, number>();
    // The Set makes a document count once for a role, even if its form has several places for it.
    for (const { formConfig } of this.documents())
      for (const role of new Set(signerRolesOf(formConfig))) counts.set(role, (counts.get(role) ?? 0) + 1);
    return counts;
  });
  protected readonly roles = computed(() => {
    const roles = [...this.asked()].map(([id, count]) => {
      // Counts participations, not people. If one person has the role in two documents and another
      // in one of them, taken is 3 while the documents that ask for it may be 2.
      const taken = this.countIn(id);
      const aside = this.documents().length > 1 ? `(${taken} / ${counted(count, 'Doc')})` : undefined;
      return { id, name: roleName(id), aside };
    });
    // The editor role is on offer whatever the forms ask for. It comes last and has no count
    // beside it.
    return [...roles, { id: 'editor' as const, name: roleName('editor'), aside: undefined }].map((role) => ({
      ...role,
      description: LOOKUPS_BY_ID.documentParticipantRoles[role.id]?.description ?? undefined,
    }));
  });
  /** The next signer that is missing, unless the user chooses. */
  protected readonly role = linkedSignal<ParticipantRole>(() => nextRole(this.lists(), this.documents()));
  protected readonly missing = computed(() => {
    const [document, ...others] = this.documents();
    // Worked out for a single document only; with several the callout text is empty and the counts
    // beside the roles tell what is missing.
    const count = others.length ? 0 : countMissingSigners(document!.formConfig, this.asSigners());
    return count ? `${counted(count, 'more signer')} required` : '';
  });

  /** Whom the documents are about. */
  private readonly subjects = computed(() => ({
    staff: this.documents().flatMap(({ facilityUserId }) => facilityUserId ?? []),
    residents: this.documents().flatMap(({ residentId }) => residentId ?? []),
  }));

  protected readonly typed = signal('');
  private readonly settled = signal('');
  /**
   * The search runs on settled, not typed. Blank text becomes null, so find is not given an empty
   * search.
   */
  protected readonly found = loaded(
    () => this.settled() || null,
    (text) => this.people.find(text, this.subjects()),
  );
  /**
   * True from the first visible character on while there is no result, so the pause before the
   * search counts as searching too.
   */
  protected readonly isSearching = computed(() => !!this.typed().trim() && !this.found.value());

  constructor() {
    keepInput(() => !!this.typed().trim());
    // The cleanup runs before the next run and when the component is destroyed, so every new
    // keystroke cancels the waiting timer. Typing "ann" with 100 ms between the letters sets
    // settled once, 300 ms after the last one. Emptied text has no pause, so old results go at
    // once.
    effect((onCleanup) => {
      const typed = this.typed().trim();
      const timer = setTimeout(() => this.settled.set(typed), typed ? PAUSE : 0);
      onCleanup(() => clearTimeout(timer));
    });
  }

  protected readonly roleName = roleName;
  protected countOf({ role, participationCount }: ConsolidatedItem) {
    const total = this.asked().get(role) ?? 0;
    return this.documents().length > 1 && total
      ? `${participationCount} / ${counted(total, 'document')} with this role`
      : '';
  }

  protected remove(item: ConsolidatedItem) {
    this.change(item, 'remove');
  }

  protected async edit(item: ConsolidatedItem) {
    const load = () => import('./participant.form');
    // a document that was moved to another template no longer asks for some of its roles
    const isOffered = this.roles().some(({ id }) => id === item.role);
    // Without the extra entry the select would have no option for the role the person holds now.
    const roles = isOffered ? this.roles() : [...this.roles(), { id: item.role, name: roleName(item.role) }];
    const inputs = { item, roles };
    const answers = await this.overlay.showModal<ParticipantAnswers>(load, inputs, { size: 'sm-tall' });
    if (!answers) return;
    const { role, notify, renews, value, units } = answers;
    // Unless a renewal was ticked, value and units are dropped and null is passed, which also
    // takes back a renewal chosen earlier.
    this.change(item, { role, notify, renewSigningToken: renews ? { value, units } : null });
  }

  /**
   * The id is kept only for somebody who is a facility user; anyone else goes on with null and is
   * known by name and address. What is left of the search result is used for the picture.
   */
  protected add({ id, firstName, lastName, email, isFacilityUser, ...person }: FoundPerson) {
    const facilityUserId = isFacilityUser ? id : null;
    this.addPerson({ firstName, lastName, email, facilityUserId, picture: { firstName, lastName, ...person } });
  }

  /** Somebody whom nobody here knows yet. */
  protected async addNew() {
    const load = () => import('./person.form');
    const inputs = { typed: this.typed().trim() };
    const person = await this.overlay.showModal<BasicIdentity>(load, inputs, { size: 'sm' });
    if (person) this.addPerson({ ...person, facilityUserId: null });
  }

  private addPerson(person: ParticipantPerson) {
    // The role is read before the lists change. Once they have changed, role is worked out again,
    // so a choice made by the user holds for one addition and then gives way to the next missing
    // signer.
    this.lists.update((lists) => addPerson(lists, this.documents(), person, this.role()));
    this.typed.set('');
  }

  private change(item: ConsolidatedItem, change: Parameters<typeof changeItem>[3]) {
    this.lists.update((lists) => changeItem(lists, this.documents(), item, change));
  }

  private countIn(role: ParticipantRole) {
    const people = this.items().filter((item) => item.role === role);
    return people.reduce((sum, { participationCount }) => sum + participationCount, 0);
  }

  private asSigners() {
    // signedAt is null for everybody, so the count of missing signers goes by who has which role
    // and not by who has already signed.
    return this.items().map(({ role }) => ({ role, signedAt: null }));
  }
}
