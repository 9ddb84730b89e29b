import { capitalized } from './capitalized';
/** Says what went wrong and what the user can do about it, in whole sentences. */
export class ProblemError {
  readonly message: string;

  constructor(
    readonly problem: string,
    readonly solution = '',
    readonly help = '',
  ) {
    this.message = [problem, solution, help].map(sentence).filter(Boolean).join('\n\n');
  }

  toString() {
    return this.message;
  }
}

const sentence = (text: string) => {
  const words = text.trim();
  return words && capitalized(words) + (words.endsWith('.') ? '' : '.');
};
