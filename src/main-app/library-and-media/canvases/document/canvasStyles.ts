import type { CanvasColors } from './canvasColors.ts';

export interface CanvasTypeface {
  name: string;
  sansWoff2Base64: string;
  monoWoff2Base64: string;
}

const face = (family: string, woff2: string) =>
  `@font-face { font-family: "${family}"; font-weight: 100 900; src: url(data:font/woff2;base64,${woff2}) format("woff2"); }`;

/** How a canvas looks before it says anything about that. It may set the variables. */
export function canvasFrameStyles(colors: CanvasColors, typeface?: CanvasTypeface): string {
  const { background, foreground, status, scrollbar = status } = colors;
  const faces = typeface
    ? [
        face(`${typeface.name} Sans`, typeface.sansWoff2Base64),
        face(`${typeface.name} Mono`, typeface.monoWoff2Base64),
      ].join('\n')
    : '';
  const [sans, mono] = typeface ? [`"${typeface.name} Sans", `, `"${typeface.name} Mono", `] : ['', ''];
  return `${faces}
*, ::before, ::after { margin: 0; padding: 0; box-sizing: border-box; scrollbar-width: thin; scrollbar-color: ${scrollbar} transparent; }
html { height: 100%; scrollbar-gutter: stable; padding-top: var(--canvas-top-inset, 0px); scroll-padding-top: var(--canvas-top-inset, 0px); }
html:fullscreen { scrollbar-gutter: auto; }
html, body { min-height: 100%; background: ${background}; }
body { padding: 24px var(--canvas-inline-padding, 32px); overflow-x: hidden; color: ${foreground}; font: 14px/1.45 ${sans}system-ui, sans-serif; }
body::after { content: ""; display: block; height: var(--canvas-bottom-inset, 0px); }
button, input, select, textarea { font: inherit; color: inherit; }
code, kbd, pre, samp { font-family: ${mono}ui-monospace, monospace; }
#root {
  width: calc(var(--canvas-viewport-width, 100vw) - 2 * var(--canvas-inline-padding, 32px));
  max-width: 100%;
  min-height: calc(100vh - 48px - var(--canvas-top-inset, 0px) - var(--canvas-bottom-inset, 0px));
  margin-inline: auto;
}
#root > #status { display: grid; place-content: center; min-height: inherit; color: ${status}; }
::-webkit-scrollbar { width: 8px; height: 8px; }
::-webkit-scrollbar-track, ::-webkit-scrollbar-corner { background: transparent; }
::-webkit-scrollbar-thumb { border-radius: 4px; background: ${scrollbar}; }
::-webkit-scrollbar-thumb:hover { background: ${foreground}; }
@media (width < 480px) {
  :root { --canvas-inline-padding: 16px; }
  #root > #status { min-height: calc(100vh - 32px); }
}
[data-tamb-design] * { cursor: crosshair !important; }
::highlight(tamb-found) { background: color-mix(in srgb, var(--tamb-bg-yellow-bright) 32%, transparent); }
::highlight(tamb-found-current) { background: var(--tamb-bg-yellow-bright); color: #141210; }`;
}
