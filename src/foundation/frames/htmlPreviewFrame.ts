/** What the document of an HTML file tells the page around it. */

export const HTML_PREVIEW_ESCAPE = 'tamb-html-preview-frame-escape';
/** It wanted something from outside, which it never gets. */
export const HTML_PREVIEW_INCOMPLETE = 'tamb-html-preview-frame-incomplete';
