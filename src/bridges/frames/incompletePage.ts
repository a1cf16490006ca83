import { HTML_PREVIEW_INCOMPLETE } from '../../foundation/frames/htmlPreviewFrame.ts';
import { passOnPageShortcuts } from './pageShortcuts.ts';

/** Runs in the document of an HTML file, before its own code. */
const post = parent.postMessage.bind(parent) as (message: unknown, target: string) => void;

passOnPageShortcuts();
addEventListener('securitypolicyviolation', () => post({ type: HTML_PREVIEW_INCOMPLETE }, '*'), {
  once: true,
});
