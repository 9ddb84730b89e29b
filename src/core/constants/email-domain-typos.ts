/**
 * Common misspellings of the large email providers. Real domains of other providers, such as `ymail.com`, are left out.
 */
const NAMES = {
  gmail: 'ggmail gmmail gmaill gmal gmai gamil gmial gnail gmsil',
  yahoo: 'yyahoo yahhoo yahooo yaho yhoo yaoho yhaoo yshoo yahpo',
  hotmail: 'hottmail hotmaill hotmal hotmai htmail hotamil hotmial homtail hotnail',
  outlook: 'outtlook outloook outlok outook oulook otulook outolok ourlook outlool',
  icloud: 'iicloud iccloud icoud iclod icluod ilcoud ixloud iclpud',
  aol: 'aaol aool aoll a0l ao1 aokl',
};
const ENDINGS = 'co cm om con cmo comm coom ocm vom xom cim cpm'.split(' ');

/** Maps a mistyped domain to the intended one. */
export const EMAIL_DOMAIN_TYPOS: ReadonlyMap<string, string> = new Map(
  Object.entries(NAMES).flatMap(([name, typos]) =>
    [
      `${name}com`,
      ...typos.split(' ').map((typo) => `${typo}.com`),
      ...ENDINGS.map((ending) => `${name}.${ending}`),
    ].map((typo): [string, string] => [typo, `${name}.com`]),
  ),
);
