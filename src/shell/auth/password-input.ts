import { Component, computed, input, signal } from '@angular/core';
import { FieldTree } from '@angular/forms/signals';
import { REGEX_PATTERNS } from '../../core/constants/patterns';
import { VrmTextField } from './text-field';

const { CONTAINS_UPPERCASE, CONTAINS_LOWERCASE, CONTAINS_NUMBER } = REGEX_PATTERNS;
const RULES = [
  { name: '8 characters', isMet: (password: string) => password.length >= 8 },
  { name: 'Uppercase', isMet: (password: string) => CONTAINS_UPPERCASE.test(password) },
  { name: 'Lowercase', isMet: (password: string) => CONTAINS_LOWERCASE.test(password) },
  { name: 'Number', isMet: (password: string) => CONTAINS_NUMBER.test(password) },
];

/**
 * The field for passwords. If its form has the rule for new passwords, it lists the requirements and marks those that
 * are met.
 */
@Component({
  selector: 'vrm-password-input',
  imports: [VrmTextField],
  host: { '[attr.id]': 'null' },
  templateUrl: './password-input.html',
  styleUrl: './password-input.css',
})
export class VrmPasswordInput {
  readonly field = input.required<FieldTree<string>>();
  readonly id = input('password');
  readonly label = input('Password');
  /** Tells password managers whether to fill in a password or suggest a new one. */
  readonly autocomplete = input<AutoFill>('current-password');

  protected readonly hidePassword = signal(true);
  protected readonly rules = computed(() => {
    const { value, pattern } = this.field()();
    return pattern().length ? RULES.map(({ name, isMet }) => ({ name, isMet: isMet(value()) })) : [];
  });
  protected readonly isWrong = computed(() => this.field()().touched() && this.field()().invalid());
}
