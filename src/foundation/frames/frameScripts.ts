/** A value within a script in a document: no text in it can end that script. */
export const scriptText = (value: unknown): string =>
  (JSON.stringify(value) ?? 'undefined').replaceAll('<', String.raw`\u003c`);

/** The text of a script for a frame. `code` comes from an import with `?script`, and finds its settings as `options`. */
export const frameScript = (code: string, options: unknown = null): string =>
  `((options) => {\n${code}\n})(${scriptText(options)});`;

/**
 * Puts a script of ours into a document. Its texts and patterns may hold words such as `</script`, which the browser's
 * parser would take for a tag.
 */
export const scriptElement = (script: string): string =>
  `<script>${script.replaceAll(/<(?=\/script|script|!--)/gi, String.raw`\x3c`)}</script>`;
