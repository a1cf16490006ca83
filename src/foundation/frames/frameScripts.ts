/** A value within a script in a document: no text in it can end that script. */
export const scriptText = (value: unknown): string =>
  (JSON.stringify(value) ?? 'undefined').replaceAll('<', String.raw`\u003c`);

/** The text of a script for a frame. `code` comes from an import with `?script`, and finds its settings as `options`. */
export const frameScript = (code: string, options: unknown = null): string =>
  `((options) => {\n${code}\n})(${scriptText(options)});`;

/**
 * Puts a script of ours into a document. Such words only stand in its texts and patterns, where the browser's parser
 * would see a tag all the same.
 */
export const scriptElement = (script: string): string =>
  `<script>${script.replaceAll(/<(?=\/script|script|!--)/gi, String.raw`\x3c`)}</script>`;
