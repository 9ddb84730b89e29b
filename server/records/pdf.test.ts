import assert from 'node:assert/strict';
import { test } from 'node:test';
import { pdf } from './pdf.ts';

test('names in all Latin alphabets can be read on paper', () => {
  for (const [name, printed] of [
    ['José Müller-Strauß', 'José Müller-Strauß'],
    ['Łukasz Żółć', 'Lukasz Zólc'],
    ['Đặng Thị Ngọc', 'Dang Thi Ngoc'],
    ['İbrahim Yıldız', 'Ibrahim Yildiz'],
    ['Dvořák'.normalize('NFD'), 'Dvorák'],
    ['Kaʻiulani O’Neil (Ana)', "Ka'iulani O'Neil \\(Ana\\)"],
  ])
    assert.ok(
      Buffer.from(pdf('Form', [name!]))
        .toString('latin1')
        .includes(`(${printed}) Tj`),
      name,
    );
});
