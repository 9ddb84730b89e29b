import { afterNextRender, computed, Directive, effect, ElementRef, inject, Injector, input } from '@angular/core';
import { VrmExpander } from '../../../ui/lists/expander';
import { ALL_DAY, CareTaskGroupView } from './care-task-groups';

type Hour = Pick<CareTaskGroupView, 'id' | 'done' | 'all' | 'resident'>;

/**
 * The page opens at the first hour with open tasks, which is marked `to-do`. Above it, "All Day" stays in sight while some
 * of its tasks are open.
 */
@Directive({
  selector: 'vrm-expander[vrmHourPlace]',
  host: { '[attr.to-do]': 'isHourToDo() ? "" : null', '[class.stays-on-top]': 'staysOnTop()' },
})
export class VrmHourPlace {
  readonly vrmHourPlace = input.required<Hour>();

  private readonly expander = inject(VrmExpander);
  private readonly isToDo = computed(() => {
    const { done, all, resident } = this.vrmHourPlace();
    return !resident && done < all;
  });
  private readonly isAllDay = computed(() => this.vrmHourPlace().id === ALL_DAY);
  protected readonly isHourToDo = computed(() => this.isToDo() && !this.isAllDay());
  protected readonly staysOnTop = computed(() => this.isToDo() && this.isAllDay() && !this.expander.open());

  constructor() {
    const { nativeElement: host } = inject<ElementRef<HTMLElement>>(ElementRef);
    const injector = inject(Injector);
    let wasOnTop = false;
    effect(() => {
      // opened from further down, it moves back to its place: follow it
      if (wasOnTop && this.expander.open())
        afterNextRender(() => host.scrollIntoView({ block: 'nearest' }), { injector });
      wasOnTop = this.staysOnTop();
    });
  }
}
