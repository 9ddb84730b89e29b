import { Directive, inject, input } from '@angular/core';
import { MenuController } from '@ionic/angular/menu-controller';

/** Opens the side menu of this id with a click, or closes it. */
@Directive({ selector: '[vrmMenuButtonToggle]', host: { '(click)': 'toggle()' } })
export class VrmMenuButtonToggleDirective {
  readonly vrmMenuButtonToggle = input.required<string>();
  private readonly menus = inject(MenuController);

  protected async toggle() {
    await this.menus.enable(true, this.vrmMenuButtonToggle());
    await this.menus.toggle(this.vrmMenuButtonToggle());
  }
}
