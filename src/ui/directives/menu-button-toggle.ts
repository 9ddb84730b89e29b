/*
 * Makes a click on the host element toggle one side menu, chosen by id.
 */
import { Directive, inject, input } from '@angular/core';
import { MenuController } from '@ionic/angular/menu-controller';

/** Opens or closes the side menu with this id. */
@Directive({ selector: '[vrmMenuButtonToggle]', host: { '(click)': 'toggle()' } })
export class VrmMenuButtonToggleDirective {
  readonly vrmMenuButtonToggle = input.required<string>();
  private readonly menus = inject(MenuController);

  protected async toggle() {
    // Comes first and is awaited, because a disabled menu does not react to `toggle`.
    await this.menus.enable(true, this.vrmMenuButtonToggle());
    await this.menus.toggle(this.vrmMenuButtonToggle());
  }
}
