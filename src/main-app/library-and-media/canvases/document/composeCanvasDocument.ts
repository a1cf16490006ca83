import runtime from '../../../../bridges/frames/canvas/runtime.ts?script';
import type { CanvasAddress } from '../../../../contracts/host/canvasAddress.ts';
import {
  type CanvasAssetFacts,
  canvasFrameMessage,
  type CanvasRuntimeOptions,
} from '../../../../foundation/frames/canvasFrame.ts';
import { CONTENT_SANDBOX } from '../../../../foundation/frames/contentFrames.ts';
import { buildCanvasCsp } from '../../../../foundation/frames/contentPolicy.ts';
import { canvasGuardScript } from '../../../../foundation/frames/frameGuard.ts';
import { frameScript, scriptElement, scriptText } from '../../../../foundation/frames/frameScripts.ts';
import { readCanvasBundle } from './canvasBundle.ts';
import { canvasColors, canvasVariables } from './canvasColors.ts';
import { canvasFrameStyles, type CanvasTypeface } from './canvasStyles.ts';

/** When there are too many WebGL contexts, the browser drops the oldest, whichever page has it. */
const MOST_WEBGL_CONTEXTS = { card: 1, stage: 4 } as const;

export interface CanvasDocumentInput {
  address: Pick<CanvasAddress, 'theme' | 'layout' | 'widgetId'>;
  bundleJsonText: string;
  dataJsonText: string;
  assets: Readonly<Record<string, CanvasAssetFacts>>;
  typeface?: CanvasTypeface | undefined;
  /** Whether it gets the libraries that it asks for. */
  hasRuntimes: boolean;
  mayRunRoutines: boolean;
  mayRunConnectorTools: boolean;
}

/** No text in it can end the style that it stands in. */
const styleElement = (css: string) => `<style>${css.replaceAll(/<(?=\/style)/gi, String.raw`\3c `)}</style>`;

const headers = {
  'content-type': 'text/html; charset=utf-8',
  'content-security-policy': buildCanvasCsp(CONTENT_SANDBOX['tamb-canvas']),
  'cache-control': 'no-store',
};

export function composeCanvasDocument(input: CanvasDocumentInput): string {
  const { address, bundleJsonText, dataJsonText, typeface, hasRuntimes, ...rest } = input;
  const { theme, layout, widgetId = null } = address;
  const { script = '', style = '', runtimes = [] } = readCanvasBundle(bundleJsonText) ?? {};
  const options: CanvasRuntimeOptions = {
    ...rest,
    theme,
    layout,
    widgetId,
    runtimes: hasRuntimes ? runtimes : [],
    data: dataJsonText,
  };
  // In a script of its own, so that one that can't be parsed stops nothing but itself.
  const body = `__tambCanvasBeforeMount.then(async () => {\n${script}\n}).then(() => __tambCanvasMounted(), __tambCanvasMounted);`;
  return `<!doctype html>
<html lang="en" data-theme="${theme}" data-layout="${layout}">
<head>
<meta charset="utf-8">
<meta name="color-scheme" content="${theme}">
${styleElement(`:root { color-scheme: ${theme}; ${canvasVariables(theme)} }\n${canvasFrameStyles(canvasColors[theme], typeface)}`)}
${scriptElement(canvasGuardScript(MOST_WEBGL_CONTEXTS[layout]))}
${scriptElement(frameScript(runtime, options))}
${styleElement(style)}
</head>
<body><div id="root"></div>${scriptElement(body)}</body>
</html>`;
}

export const canvasResponse = (html: string): Response => new Response(html, { headers });

/** Tells the page why a canvas can't be shown; the page has the words for it. */
export function canvasFailureResponse(
  theme: CanvasAddress['theme'],
  status: number,
  reason: 'deleted' | 'unavailable',
): Response {
  const notice = scriptText({ type: canvasFrameMessage('failed'), reason });
  const { background } = canvasColors[theme];
  const html = `<!doctype html><html style="background: ${background}"><body>${scriptElement(`parent.postMessage(${notice}, '*');`)}</body></html>`;
  return new Response(html, { status, headers });
}
