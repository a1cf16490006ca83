import { HTML_PREVIEW_INCOMPLETE } from '../../foundation/frames/htmlPreviewFrame.ts';

/** Runs in the document of an HTML file, before its own code. */
const post = parent.postMessage.bind(parent) as (message: unknown, target: string) => void;

addEventListener('securitypolicyviolation', () => post({ type: HTML_PREVIEW_INCOMPLETE }, '*'), {
  once: true,
});
