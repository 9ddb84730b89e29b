/*
 * Looks up a term in the state configuration from the store and shows it with a space on either
 * side, so it doesn't stick to the words around it.
 */
import { Component, computed, inject, input } from '@angular/core';
import { Store } from '@ngrx/store';
import { stateLabel } from '../../core/states/state-configs';
import { StateConfigSelectors } from '../../store/facility/state-config';

/**
 * A term that depends on the facility's state: `<vrm-state-label path="mar" type="abbreviation" />` shows "MAR" or
 * "MOR".
 */
@Component({ selector: 'vrm-state-label', template: `&ngsp;{{ label() }}&ngsp;` })
export class VrmStateLabelComponent {
  readonly path = input.required<string>();
  readonly type = input<'name' | 'abbreviation'>('name');
  readonly default = input('');

  private readonly config = inject(Store).selectSignal(StateConfigSelectors.selectStateConfig);
  /**
   * Computed, so the term follows when the configuration arrives or changes later.
   */
  protected readonly label = computed(() => stateLabel(this.config(), this.path(), this.type(), this.default()));
}
