import assert from 'node:assert/strict';
import { test } from 'node:test';
import { textOfPdf } from '../test/pdf-text.ts';
import { pdf } from './pdf.ts';

test('names are printed as they are written, and long words break', async () => {
  const names = [
    'José Müller-Strauß',
    'Łukasz Żółć',
    'Đặng Thị Ngọc',
    'İbrahim Yıldız',
    'Dvořák',
    'Kaʻiulani O’Neil (Ana)',
  ];
  const link = `https://portal.example.org/${'residents/'.repeat(20)}`;
  const answers = names.map((answer) => ({ question: 'Name:', answer: answer.normalize('NFD') }));
  const [text] = await textOfPdf(pdf('Żółć', [...answers, link]));
  for (const name of names) assert.ok(text!.includes(`Name: ${name}`), `${name} is not in ${text}`);
  assert.ok(text!.replace(/\s/g, '').includes(link));
});
