/*
 * Shows the documents of one scope (residents, staff or the facility), grouped by status and then
 * by the person they belong to. The `scope` query parameter drives the page: it selects an entry
 * of `SCOPES`, which shapes the request to the server and the filter on the store. From there the
 * data runs through `tracked`, `found` and `groups`, each computed from the one before. Templates
 * are requested only if the documents are ready and there are none.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { Router } from '@angular/router';
import { Store } from '@ngrx/store';
import { toggled } from '../../../core/helpers/toggled';
import type { FeatureFlagId } from '../../../core/lookups/facility-flags';
import { textFinder } from '../../../core/matcher/contains-text';
import { FacilityTimeService } from '../../../core/time/facility-time.service';
import type { DocumentRecord, DocumentTemplate } from '../../../data/entities/records';
import { completeNews } from '../../../data/loading/complete-news';
import { loader } from '../../../data/loading/loader';
import { RouterSelectors } from '../../../data/session/router.state';
import { DocumentTemplatesSelectors } from '../../../store/documents/document-templates';
import { DocumentsOverviewPageActions } from '../../../store/documents/documents';
import {
  filterTrackedDocuments,
  groupDocumentsByStatus,
  groupDocumentsBySubject,
  latestDocumentVersions,
} from '../../../store/documents/document-groups';
import { DocumentVM, DocumentVMSelectors } from '../../../store/documents/document-views';
import { PermissionService } from '../../../store/session/permission.service';
import { VrmLoadState } from '../../../ui/components/load-state';
import { VrmPage } from '../../../ui/components/page';
import { VrmPlaceholder } from '../../../ui/components/placeholder';
import { Segment, VrmSegmentLinks } from '../../../ui/components/segments';
import { sender } from '../../../ui/forms/send';
import { VrmAddButton } from '../../../ui/lists/add-button';
import { VrmExpander } from '../../../ui/lists/expander';
import { VrmSearch } from '../../../ui/lists/search';
import { VrmVirtualRows } from '../../../ui/lists/virtual-rows';
import { VrmAvatarComponent } from '../../../ui/people/avatar';
import { DocumentActions } from '../document-actions';
import { Scope, scopeOf } from '../public/document-frame';
import { newTemplates } from '../public/new-templates';
import { VrmDocumentRow } from '../row/document-row';
import { lookAhead } from '../public/look-ahead';

/**
 * `flag` decides whether the segment has a link, `query` and `eager` go into the request for
 * documents, and `templates` is the scope as templates store it, which differs from the key in the
 * URL: 'staff' there is 'emp' here.
 */
interface Part {
  label: string;
  flag: FeatureFlagId;
  query: object;
  eager: object;
  templates: DocumentTemplate['scope'];
}
/** Whose documents are shown, and which of them the server is asked for. */
const SCOPES: Record<Scope, Part> = {
  residents: {
    label: 'Residents',
    flag: 'documents-resident',
    query: { residentId: { $null: false } },
    eager: { resident: true },
    templates: 'res',
  },
  staff: {
    label: 'Staff',
    flag: 'documents-staff',
    query: { facilityUserId: { $null: false } },
    eager: { facilityUser: true },
    templates: 'emp',
  },
  facility: {
    label: 'Facility',
    flag: 'documents-facility',
    query: { residentId: { $null: true }, facilityUserId: { $null: true } },
    eager: {},
    templates: 'fac',
  },
};
/**
 * The parameter comes from the URL and may hold anything. 'staff' stays 'staff', while a missing
 * or unknown value gives 'residents'. `Object.hasOwn` also turns down inherited names such as
 * 'toString', which `in` would accept.
 */
const scopeIn = (query: { scope?: string }) =>
  Object.hasOwn(SCOPES, query.scope ?? '') ? (query.scope as Scope) : 'residents';

/** All documents of the facility by urgency: what has expired, what is due, what waits to be signed. */
@Component({
  selector: 'vrm-documents-overview',
  imports: [
    VrmAddButton,
    VrmAvatarComponent,
    VrmDocumentRow,
    VrmExpander,
    VrmLoadState,
    VrmPage,
    VrmPlaceholder,
    VrmSearch,
    VrmSegmentLinks,
    VrmVirtualRows,
  ],
  host: { class: 'ion-page' },
  templateUrl: './overview.page.html',
})
export default class VrmDocumentsOverviewPage {
  private readonly actions = inject(DocumentActions);
  private readonly ft = inject(FacilityTimeService);
  private readonly permissions = inject(PermissionService);
  private readonly router = inject(Router);
  private readonly send = sender();
  private readonly store = inject(Store);
  private readonly weeks = lookAhead();
  private readonly all = this.store.selectSignal(DocumentVMSelectors.selectDocumentVMs);
  private readonly query = this.store.selectSignal(RouterSelectors.selectQueryParams);

  protected readonly url = ['/documents/overview/doc-details'];
  /**
   * A scope whose feature flags are off keeps its segment but gets no link.
   */
  protected readonly segments = computed((): readonly Segment[] =>
    Object.entries(SCOPES).map(([scope, { label, flag }]) => ({
      label,
      link: this.permissions.hasFeatureFlags('documents', flag)
        ? this.router.createUrlTree(['/documents/overview'], { queryParams: { scope } })
        : undefined,
    })),
  );
  /**
   * Uses the same `scopeIn` as the loader, so that what is shown and what is requested can't drift
   * apart.
   */
  protected readonly scope = computed(() => scopeIn(this.query()));
  protected readonly label = computed(() => SCOPES[this.scope()].label);
  protected readonly typed = signal('');

  protected readonly loader = loader('documents', ({ queryParams }) => {
    const { query, eager } = SCOPES[scopeIn(queryParams)];
    const $eager = {
      template: { libraryDocumentTemplate: { file: true }, file: true },
      participants: true,
      file: true,
      ...eager,
    };
    // One request asks for at most 500 documents, and for current versions only.
    return DocumentsOverviewPageActions.getDocuments({
      params: { query: { isCurrentVersion: true, ...query, $limit: 500, $eager } },
    });
  });

  /**
   * The store can also hold documents of other scopes and older versions, whatever this page has
   * requested, so both are sorted out again here. Versions are reduced before
   * `filterTrackedDocuments` runs, so that it judges the latest one.
   */
  private readonly tracked = computed(() => {
    const scope = this.scope();
    return filterTrackedDocuments(latestDocumentVersions(this.all().filter((document) => scopeOf(document) === scope)));
  });
  /**
   * Code and name are joined by a space, so one search can span both: code 'A1' and name 'Consent'
   * are searched as 'A1 Consent'. Blank input returns all tracked documents.
   */
  protected readonly found = computed(() => {
    const typed = this.typed().trim();
    const fits = textFinder(typed);
    return typed ? this.tracked().filter(({ code, name }) => fits(`${code ?? ''} ${name}`)) : this.tracked();
  });
  /**
   * Takes `tracked` and not `found`, so typing in the search doesn't affect it.
   */
  protected readonly templates = newTemplates(this.tracked);
  /**
   * Also based on `tracked`: a search without hits must not look like a scope without documents,
   * which would make `ofScope` request templates.
   */
  protected readonly hasDocuments = computed(() => this.tracked().length > 0);
  private readonly allTemplates = this.store.selectSignal(DocumentTemplatesSelectors.selectAll);
  /** Only asked for while there are no documents, to say why. */
  private readonly ofScope = loader('document templates', () =>
    this.loader.state() === 'ready' && !this.hasDocuments()
      ? DocumentsOverviewPageActions.getDocumentTemplates({
          params: { query: { scope: SCOPES[this.scope()].templates } },
        })
      : undefined,
  );
  /**
   * Waits for `isComplete`, since templates that haven't arrived yet would look like none. A scope
   * with only 'optional' templates, or with templates that have no requirement, gives true; a
   * single one with another requirement gives false.
   */
  protected readonly isNoneAutomatic = computed(
    () =>
      this.ofScope.isComplete() &&
      !this.allTemplates().some(
        ({ scope, requirement }) =>
          scope === SCOPES[this.scope()].templates && !!requirement && requirement !== 'optional',
      ),
  );
  /**
   * The search is applied before the grouping, so the groups hold only matching documents. A
   * change of the look-ahead in `weeks` regroups them without a new request.
   */
  protected readonly groups = computed(() => {
    this.ft.today(); // from midnight on, other documents are urgent
    return groupDocumentsByStatus<DocumentVM>(this.found(), this.weeks()).map(({ name, items }) => ({
      name,
      people: groupDocumentsBySubject(items),
    }));
  });
  /** Rows out of sight forget whether they were open. */
  protected readonly open = signal<ReadonlySet<string>>(new Set());

  /**
   * Picks out documents that name a resident whose record isn't there, as can happen when a
   * document reaches the store by another way than this loader, which requests residents along
   * with their documents.
   */
  constructor() {
    completeNews(this.loader, () => this.tracked().filter(({ residentId, resident }) => residentId && !resident));
  }

  /**
   * A signal tells its readers only about a different object, so the set must be replaced and not
   * changed in place.
   */
  protected toggle(key: string) {
    this.open.update((open) => toggled(open, key));
  }

  /**
   * The document is created on the server first, with an empty name, and opened afterwards,
   * because opening needs the record from the reply. If `send` yields nothing, the user stays on
   * this page.
   */
  protected async create() {
    const done = await this.send((params) =>
      DocumentsOverviewPageActions.createDocument({ document: { name: '', status: 'new' }, params }),
    );
    if (done) await this.actions.open(done.reply as DocumentRecord, this.url);
  }
}
