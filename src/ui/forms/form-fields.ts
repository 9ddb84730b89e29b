import { NgTemplateOutlet } from '@angular/common';
import { Component, forwardRef, input } from '@angular/core';
import { FieldTree } from '@angular/forms/signals';
import { Between, isField, Item, Items, KeyedField } from './fields';
import { VrmFormField, VrmOwn } from './form-field';
import { VrmFormRows } from './form-rows';
import { tell, Values } from './values';

/** Draws fields, sections and notes in their order: one column, two where there is room for halves. */
@Component({
  selector: 'vrm-form-fields',
  imports: [NgTemplateOutlet, VrmFormField, forwardRef(() => VrmFormRows)],
  templateUrl: './form-fields.html',
  styleUrl: './form-fields.css',
})
export class VrmFormFields {
  readonly items = input.required<Items<any>>();
  readonly tree = input.required<FieldTree<Values>>();
  readonly own = input<readonly VrmOwn[]>([]);

  protected asField = (item: Item) => (isField(item) ? item : undefined);
  protected asBetween = (item: Item) => item as Between;
  protected readonly tell = tell;

  protected controlOf({ key }: KeyedField): FieldTree<any> {
    return (this.tree() as unknown as Record<string, FieldTree<any>>)[key]!;
  }

  protected templateOf(name: string) {
    return this.own().find(({ vrmOwn }) => vrmOwn() === name)?.template ?? null;
  }
}
