import reports from '../../../bridges/frames/visualizationReports.ts?script';
import global from '../../../bridges/frames/visualizationGlobal.ts?script';
import { escapeMarkup } from '../../../foundation/escapeMarkup.ts';
import { ownDocumentPolicy } from '../../../foundation/frames/contentPolicy.ts';
import { canvasGuardScript } from '../../../foundation/frames/frameGuard.ts';
import { frameScript, scriptElement } from '../../../foundation/frames/frameScripts.ts';
import {
  CONTENT_INSET_PX,
  type GlobalOptions,
  type VisualizationRuntime,
} from '../../../foundation/frames/visualizationFrame.ts';
import type { ThemeName } from '../../platform/theme/useResolvedTheme.ts';
import { visualizationBoundsOf } from './bounds.ts';
import type { FrameTypography, ThemeVariables } from './frameLook.ts';

export interface VisualizationDocumentInput {
  title: string;
  theme: ThemeName;
  themeVariables: ThemeVariables;
  typography: FrameTypography;
  fragment: { html: string; runtimes: readonly VisualizationRuntime[] };
  runtimeSources: Readonly<Partial<Record<VisualizationRuntime, string>>>;
  contentHeightPx: number;
  /** As `TambViz.setState` last gave it. */
  state: string | null;
}

/** One chart needs one, and a second to draw it anew. */
const MOST_WEBGL_CONTEXTS = 2;

const visualizationGlobalScript = (options: GlobalOptions): string => frameScript(global, options);

const themeStyle = (theme: ThemeName, variables: ThemeVariables) => {
  const declarations = Object.entries(variables).map(([name, value]) => `${name}: ${value};`);
  return `<style>:root { color-scheme: ${theme}; ${declarations.join(' ')} }</style>`;
};

const typographyStyle = ({ family, woff2, sizePx }: FrameTypography) => `<style>
${woff2 ? `@font-face { font-family: ${family.split(',')[0]}; font-weight: 100 900; src: url(data:font/woff2;base64,${woff2}) format("woff2") }` : ''}
*, ::before, ::after { box-sizing: border-box }
html { overflow: auto; scrollbar-width: thin; background: transparent }
body { margin: 0; color: var(--tamb-text-primary); font: ${sizePx}px/1.45 ${family} }
main { padding: ${CONTENT_INSET_PX}px }
main > :first-child { margin-block-start: 0 }
main > :last-child { margin-block-end: 0 }
</style>`;

/** The browser's parser would make these shadow roots itself, past the guard. */
const withoutDeclaredRoots = (html: string) => html.replaceAll(/shadowroot(?=mode)/gi, 'data-shadowroot');

/** All that the frame ever loads: it has no network. */
export function buildVisualizationDocument(input: VisualizationDocumentInput): string {
  const { title, theme, themeVariables, typography, fragment, runtimeSources, contentHeightPx, state } =
    input;
  const scripts = [
    canvasGuardScript(MOST_WEBGL_CONTEXTS, 'tamb-viz'),
    frameScript(reports),
    ...fragment.runtimes.flatMap((name) => runtimeSources[name] ?? []),
    visualizationGlobalScript({
      themeVariables,
      label: typography.label,
      runtimes: fragment.runtimes,
      bounds: visualizationBoundsOf({ contentHeightPx }),
      state,
    }),
  ];
  return `<!doctype html>
<html lang="en" data-theme="${theme}">
<head>
<meta http-equiv="content-security-policy" content="${escapeMarkup(ownDocumentPolicy)}">
<meta charset="utf-8">
<title>${escapeMarkup(title)}</title>
${themeStyle(theme, themeVariables)}
${typographyStyle(typography)}
${scripts.map(scriptElement).join('\n')}
</head>
<body><main>${withoutDeclaredRoots(fragment.html)}</main></body>
</html>`;
}
