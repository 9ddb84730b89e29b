/*
 * Shows how a proposed record differs from the stored one, as old and new value per field. The
 * parent passes both records and the fields to compare. One computed signal derives the rows from
 * these inputs, in the order of the fields, and nothing is written back.
 */
import { Component, computed, input } from '@angular/core';
import { isEqual } from '../../core/helpers/is-equal';
import { VrmIcon } from '../components/icon';
import { isEmpty } from './values';

export interface DiffField<T = any> {
  /**
   * Read from both records, and tracks the row in the template, so it must be unique in the list.
   */
  id: keyof T & string;
  label: string;
  /** Explains the field. */
  tooltip?: string;
  /**
   * Also gets the stored value, which is undefined where nothing is stored. Without a formatter,
   * values appear unchanged.
   */
  formatter?: (value: any) => string | null | undefined;
}

/** Compares the proposed values with the stored ones, field by field. */
@Component({
  selector: 'vrm-diff',
  imports: [VrmIcon],
  template: `
    <dl>
      @for (entry of entries(); track entry.field) {
        <div>
          <dt>{{ entry.fieldLabel }}</dt>
          <dd>
            {{ entry.original }} <vrm-icon name="arrow-right" /><span class="unseen">becomes</span>&ngsp;
            <b>{{ entry.new }}</b>
          </dd>
          @if (entry.tooltip) {
            <dd class="about">{{ entry.tooltip }}</dd>
          }
        </div>
      }
    </dl>
  `,
  styles: `
    dl {
      display: grid;
      grid-template-columns: minmax(0, 1fr);
      gap: var(--vrm-3);
      margin: 0;
    }
    dt,
    .about {
      color: var(--vrm-text-soft);
      font: var(--vrm-small);
    }
    dd {
      margin: 0;
    }
    vrm-icon {
      width: 18px;
      height: 18px;
      vertical-align: -3px;
    }
  `,
})
export class VrmDiffComponent {
  readonly original = input<object | null>();
  readonly new = input.required<object>();
  readonly fields = input.required<readonly DiffField[]>();

  protected readonly entries = computed(() => {
    const stored = (this.original() ?? {}) as Record<string, any>;
    const proposed = this.new() as Record<string, any>;
    // An emptied field is left out, even if a value is stored. Without an original, nothing is
    // compared: a proposed "mg" appears as "N/A" becomes "mg".
    return this.fields()
      .filter(({ id }) => !isEmpty(proposed[id]) && !(this.original() && isEqual(stored[id], proposed[id])))
      .map(({ id, label, tooltip, formatter = (value: unknown) => value as string }) => ({
        field: id,
        fieldLabel: label,
        tooltip,
        original: formatter(stored[id]) || 'N/A',
        new: formatter(proposed[id]),
      }));
  });
}
