import { fills } from '../ui-kit/icon/filledGlyphs.ts';
import { type IconName, isIconName } from '../ui-kit/icon/namedIcons.ts';
import {
  byExtension,
  byFileName,
  defaultMapping,
  editorSettings,
  type IconMapping,
  makerFiles,
} from './tables.ts';

/** `seti` is the glyph of `fileTypeIcons.ts`, which the caller draws. */
export type FileIconVariant = 'seti' | 'mivren' | 'mivren-mixed';

export type FileIcon =
  | { variant: 'seti' }
  | {
      variant: Exclude<FileIconVariant, 'seti'>;
      iconName: IconName;
      style: 'filled' | 'outline';
      color: string;
    };

const LINES_AT_END = /(?::\d+(?:-\d+)?|#L\d+(?:-L?\d+)?)$/i;

const withoutPlaces = (name: string) => name.replace(/^file:\/\//i, '').replace(LINES_AT_END, '');

/** Takes a name, a path, a `file:` address or an ending. */
export function resolveFileIcon(filenameOrExt: string, preferred: FileIconVariant): FileIcon {
  const name = withoutPlaces(filenameOrExt.trim());
  const special = specialMappingOf(name);
  if (special) return drawn(special, preferred === 'seti' ? 'mivren' : preferred);
  return preferred === 'seti' ? { variant: 'seti' } : drawn(fileIconFor(name), preferred);
}

function drawn({ icon, color }: IconMapping, variant: Exclude<FileIconVariant, 'seti'>): FileIcon {
  if (!isIconName(icon)) return { variant: 'seti' };
  const style = variant === 'mivren-mixed' && Object.hasOwn(fills, icon) ? 'filled' : 'outline';
  return { variant, iconName: icon, style, color };
}

function specialMappingOf(name: string): IconMapping | null {
  if (isCanvasSourcePath(name)) return { icon: 'brush', color: 'iconSecondary' };
  if (/\.plan\.md$/i.test(name)) return { icon: 'list-todo', color: 'iconYellowPrimary' };
  return null;
}

function fileIconFor(name: string): IconMapping {
  const parts = name.trim().toLowerCase().split(/[/\\]/);
  const base = parts.pop() ?? '';
  if (makerFiles.has(base)) return { icon: 'mivren-logo', color: 'iconSecondary' };
  if (parts.includes('.vscode') && editorSettings.has(base))
    return { icon: 'file-type-vsc', color: 'iconBluePrimary' };
  const whole = byFileName.get(base);
  if (whole) return whole;
  if (/^\.env(?:\.|$)/.test(base)) return { icon: 'cog', color: 'iconSecondary' };
  const pieces = base.split('.');
  const endings = pieces.map((_, index) => pieces.slice(index).join('.'));
  const known = base.endsWith('.') ? undefined : endings.find((ending) => byExtension.has(ending));
  return (known !== undefined && byExtension.get(known)) || defaultMapping;
}

export const fileIconNameFor = (name: string): IconMapping['icon'] => fileIconFor(name).icon;

const CANVAS_SOURCES = [
  /(?:^|\/)\.mivren\/projects\/[^/]+\/canvases\/[^/]+\.canvas\.tsx$/i,
  /^mivren\/stores\/(?:user|automation)\/canvases\/(?:[^/]+\/)?[^/]+\.canvas\.tsx$/,
  /(?:^|\/)[^/]+\/files\/canvases\/[\da-f]{8}-[\da-f]{4}-[\da-f]{4}-[\da-f]{4}-[\da-f]{12}\/source\.canvas\.tsx$/i,
];

export function isCanvasSourcePath(path: string): boolean {
  const parts: string[] = [];
  for (const part of path.split(/[/\\]/)) {
    if (part === '..') parts.pop();
    else if (part !== '' && part !== '.') parts.push(part);
  }
  return CANVAS_SOURCES.some((pattern) => pattern.test(parts.join('/')));
}
