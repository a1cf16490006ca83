const NOTHING = "'none'";
const IN_DOCUMENT = "'unsafe-inline'";

/** For documents that hold all they need. `blob:` scripts are the libraries that the page hands in. */
const SOURCES = {
  'default-src': [NOTHING],
  'script-src': [IN_DOCUMENT, 'blob:'],
  'style-src': [IN_DOCUMENT],
  'img-src': ['data:', 'blob:'],
  'media-src': ['data:', 'blob:'],
  'font-src': ['data:'],
  'connect-src': [NOTHING],
  'worker-src': [NOTHING],
  'child-src': [NOTHING],
  'frame-src': [NOTHING],
  'object-src': [NOTHING],
  'base-uri': [NOTHING],
  'form-action': [NOTHING],
};

const textOf = (directives: readonly (readonly [string, readonly string[]])[]) =>
  directives.map(([name, sources]) => [name, ...sources].join(' ')).join('; ');

export function buildCanvasCsp(sandbox: string): string {
  const [byDefault, scripts, ...others] = Object.entries(SOURCES);
  return textOf([byDefault!, scripts!, ['sandbox', [sandbox]], ...others]);
}

/** The same for a document that states its policy itself, where no sandbox can be asked for. */
export const ownDocumentPolicy = textOf(Object.entries(SOURCES));
