/*
 * Pins down that only an exact host match yields a path, with its query kept, and that the bare
 * root and unreadable text yield `null`.
 */
import { pathOfLink } from './app-links';

it.each([
  ['https://app.example.org/residents/list', '/residents/list'],
  ['https://app.example.org/signup?token=a.b&email=ann@mail.com', '/signup?token=a.b&email=ann@mail.com'],
  ['https://app.example.org/', null],
  ['https://app.example.org.evil.example/residents', null],
  ['https://elsewhere.example/app.example.org/residents', null],
  ['not a URL', null],
])('the link %s leads to %s', (link, path) => expect(pathOfLink(link, 'app.example.org')).toBe(path));
