/*
 * Draws a list of items by finding the control of each field in the form tree by its key, and
 * templates by their name. It and the component for rows import each other, since a row holds
 * fields again; `forwardRef` lets the modules load in either order.
 */
import { NgTemplateOutlet } from '@angular/common';
import { Component, forwardRef, input } from '@angular/core';
import { FieldTree } from '@angular/forms/signals';
import { breakable } from '../components/html';
import { VrmMessage } from '../components/message';
import { LayoutItem, isField, Item, Items, KeyedField } from './fields';
import { VrmFormField, VrmFormTemplate } from './form-field';
import { VrmFormRows } from './form-rows';
import { evaluate, Values } from './values';

/** Draws fields, sections and notes in their order. Half-width fields are side by side if there is room. */
@Component({
  selector: 'vrm-form-fields',
  imports: [NgTemplateOutlet, VrmFormField, forwardRef(() => VrmFormRows), VrmMessage],
  templateUrl: './form-fields.html',
  styleUrl: './form-fields.css',
})
export class VrmFormFields {
  readonly items = input.required<Items<any>>();
  readonly tree = input.required<FieldTree<Values>>();
  readonly templates = input<readonly VrmFormTemplate[]>([]);

  protected asField = (item: Item) => (isField(item) ? item : undefined);
  protected asLayoutItem = (item: Item) => item as LayoutItem;
  protected readonly breakable = breakable;
  protected readonly evaluate = evaluate;

  /**
   * The keys are relative to `tree`, which is a single row when the fields are drawn inside a
   * list. Each key must exist there, as `!` only silences the compiler.
   */
  protected controlOf({ key }: KeyedField): FieldTree<any> {
    return (this.tree() as unknown as Record<string, FieldTree<any>>)[key]!;
  }

  protected templateOf(name: string) {
    return this.templates().find(({ vrmFormTemplate }) => vrmFormTemplate() === name)?.template ?? null;
  }
}
