/*
 * Draws the blocks of a printed report as small HTML. One template takes the first shape that fits
 * a block, be it a table, columns, a stack, a line or text, and calls itself for the blocks
 * inside. Tables first go through `rowsOf`, which cuts them down to their titles and a few sample
 * rows.
 */
import { NgTemplateOutlet } from '@angular/common';
import { Component, input } from '@angular/core';
import { Block, textOf } from '../print/blocks';
import { TEXT } from './preview-source';

interface Cell {
  block: Block;
  /**
   * How many columns of the table the cell covers, 1 for an ordinary one.
   */
  span: number;
}

/** Draws the blocks of a report small, with bars in place of what only the finished report knows. */
@Component({
  selector: 'vrm-report-preview',
  imports: [NgTemplateOutlet],
  template: `
    @for (block of blocks(); track $index) {
      <ng-container [ngTemplateOutlet]="any" [ngTemplateOutletContext]="{ $implicit: block }" />
    }
    <ng-template #any let-block>
      @if (block.table) {
        <table [class.calendar]="block.layout === 'grid'">
          @for (row of rowsOf(block); track $index) {
            <tr [class.head]="$index < (block.table.headerRows ?? 0)">
              @for (cell of row; track $index) {
                <td [attr.colspan]="cell.span">
                  <ng-container [ngTemplateOutlet]="any" [ngTemplateOutletContext]="{ $implicit: cell.block }" />
                </td>
              }
            </tr>
          }
        </table>
      } @else if (block.columns) {
        <div class="columns">
          @for (column of block.columns; track $index) {
            <div><ng-container [ngTemplateOutlet]="any" [ngTemplateOutletContext]="{ $implicit: column }" /></div>
          }
        </div>
      } @else if (block.stack) {
        @for (part of block.stack; track $index) {
          <ng-container [ngTemplateOutlet]="any" [ngTemplateOutletContext]="{ $implicit: part }" />
        }
      } @else if (block.canvas) {
        <hr />
      } @else if (textOf(block); as text) {
        @if (isKnown(text)) {
          <p [class.strong]="block.bold">{{ text }}</p>
        } @else {
          <i></i>
        }
      }
    </ng-template>
  `,
  styles: `
    :host {
      display: block;
      font-size: 0.6875rem;
      line-height: 1.3;
    }
    .strong,
    .head {
      font-weight: 600;
    }
    .columns {
      display: flex;
      gap: var(--vrm-3);
    }
    .columns > div {
      flex: 1;
      min-width: 0;
    }
    i {
      display: block;
      width: 70%;
      min-width: 32px;
      height: 8px;
      margin: 4px 0;
      border-radius: var(--vrm-round-full);
      background: var(--vrm-sunken);
    }
    hr {
      margin: var(--vrm-1) 0;
      border: 0;
      border-top: 1px solid var(--vrm-control-edge);
    }
    table {
      width: 100%;
      margin: var(--vrm-2) 0;
      border-collapse: collapse;
    }
    td {
      padding: 2px 4px 2px 0;
      overflow: hidden;
      vertical-align: top;
    }
    .head {
      font-size: 0.5rem;
      overflow-wrap: normal;
    }
    .calendar {
      table-layout: fixed;
    }
    .calendar td {
      padding: 0;
      border: 1px solid var(--vrm-control-edge);
      font-size: 0.375rem;
      text-align: center;
    }
    .calendar td:first-child {
      width: 22%;
    }
  `,
})
export class VrmReportPreview {
  readonly blocks = input.required<readonly Block[]>();

  /**
   * A template can only call what its class has, so the imported function is made a member.
   */
  protected readonly textOf = textOf;
  /** Captions are known. What depends on a resident is not. */
  protected readonly isKnown = (text: string) => !text.includes(TEXT) && text.trim() !== '-';

  /** Below the titles of a table stand bars, below the days of a calendar empty cells. */
  protected rowsOf({ layout, table: { body, headerRows = 0 } }: Block): Cell[][] {
    return body.flatMap((row: Block[], line: number): Cell[][] => {
      const cells = (draw: (block: Block, index: number) => Block) => [
        row.map((block, index) => ({ block: draw(block, index), span: 1 })),
      ];
      // The first two lines of a calendar stay whole, and from the third on only the first cell of
      // a line keeps its content. This returns before `headerRows` matters, so calendars keep all
      // their lines.
      if (layout === 'grid') return cells((block, index) => (line > 1 && index ? '' : block));
      // The first line below the titles only lends its number of cells. `fill` repeats one and the
      // same array three times, which works because the rows are only read.
      if (line >= headerRows) return line === headerRows ? Array(3).fill(cells(() => TEXT)[0]!) : [];
      const span = row[0]?.colSpan;
      // If the first cell of a title row spans columns, it stands alone: with a span of 4, the
      // cells after it would push the row beyond the width of the table.
      return span ? [[{ block: row[0], span }]] : cells((block) => block);
    });
  }
}
