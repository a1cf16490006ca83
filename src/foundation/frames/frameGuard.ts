import guard from '../../bridges/frames/guard.ts?script';
import { frameScript } from './frameScripts.ts';

/** What the guard in a document that a Bot has made is told. */
export interface GuardOptions {
  /** Begins the type of each of its messages, such as `tamb-canvas-frame-escape` and `tamb-canvas-frame-webgl-refused`. */
  messages: 'tamb-canvas' | 'tamb-viz' | 'tamb-html-preview';
  /** The browser drops the oldest drawing of a process that has too many. */
  mostWebGlContexts: number;
}

/** The text of the script that has to be the first in such a document. */
export const canvasGuardScript = (
  mostWebGlContexts: number,
  messages: GuardOptions['messages'] = 'tamb-canvas',
): string => frameScript(guard, { messages, mostWebGlContexts } satisfies GuardOptions);
