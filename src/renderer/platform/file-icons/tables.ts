import type { IconName } from '../ui-kit/icon/namedIcons.ts';

export interface IconMapping {
  /** May name an icon that the app doesn't have. */
  icon: IconName | 'file-type-vsc';
  /** A colour token, for `semanticColorVar`. */
  color: string;
}

export const defaultMapping: IconMapping = { icon: 'file', color: 'iconSecondary' };

const tableOf = (rows: readonly (readonly [IconName, string, string])[]) =>
  new Map(
    rows.flatMap(([icon, color, names]) =>
      names.split(' ').map((name): [string, IconMapping] => [name, { icon, color }]),
    ),
  );

/** By whole names, in lower case. */
export const byFileName: ReadonlyMap<string, IconMapping> = tableOf([
  ['package', 'iconRedPrimary', 'package.json package-lock.json'],
  ['package', 'iconBluePrimary', 'dockerfile containerfile docker-compose.yml docker-compose.yaml'],
  ['wrench', 'iconOrangePrimary', 'makefile gnumakefile justfile cmakelists.txt'],
  ['git-merge', 'iconOrangePrimary', '.gitignore .gitattributes .gitmodules .gitkeep'],
  ['book-open', 'iconBluePrimary', 'readme readme.md readme.txt'],
  ['landmark', 'iconYellowPrimary', 'license license.md license.txt copying'],
]);

/** By endings, in lower case and without the leading dot. */
export const byExtension: ReadonlyMap<string, IconMapping> = tableOf([
  ['file-text', 'iconBluePrimary', 'md markdown mdx doc docx odt rtf'],
  ['file-text', 'iconRedPrimary', 'pdf'],
  ['file-text', 'iconSecondary', 'txt log tex'],
  ['grid', 'iconGreenPrimary', 'csv tsv xls xlsx ods'],
  ['chart-bars', 'iconOrangePrimary', 'ppt pptx odp'],
  ['image', 'iconMagentaPrimary', 'png jpg jpeg gif webp avif heic heif bmp ico tif tiff svg psd'],
  ['video-camera', 'iconOrangePrimary', 'mp4 m4v mov webm mkv avi mpg mpeg'],
  ['music', 'iconPurplePrimary', 'mp3 m4a aac wav ogg opus flac'],
  ['package-zipper', 'iconYellowPrimary', 'zip gz tgz tar tar.gz bz2 xz 7z rar'],
  ['file-code', 'iconYellowPrimary', 'js mjs cjs json json5 jsonc jsonl ipynb'],
  ['file-code', 'iconBluePrimary', 'ts mts cts tsx jsx d.ts py pyi go c cc cpp h hpp cs dart lua swift'],
  ['beaker', 'iconOrangePrimary', 'test.ts test.tsx test.js test.jsx spec.ts spec.tsx spec.js spec.jsx'],
  ['file-code', 'iconOrangePrimary', 'html htm xml rs java kt scala vue svelte'],
  ['file-code', 'iconRedPrimary', 'rb php'],
  ['palette', 'iconBluePrimary', 'css scss sass less'],
  ['terminal', 'iconGreenPrimary', 'sh bash zsh fish ps1 bat cmd'],
  ['server', 'iconMagentaPrimary', 'sql sqlite db'],
  ['cog', 'iconSecondary', 'yaml yml toml ini cfg conf properties editorconfig'],
  ['key', 'iconGreenPrimary', 'pem crt cer key pub'],
  ['lock', 'iconSecondary', 'lock'],
  ['calendar', 'iconRedPrimary', 'ics'],
  ['envelope', 'iconBluePrimary', 'eml'],
]);

export const makerFiles: ReadonlySet<string> = new Set([
  '.mivrenignore',
  '.mivrenindexingignore',
  '.mivrenrules',
]);

export const editorSettings: ReadonlySet<string> = new Set([
  'settings.json',
  'launch.json',
  'tasks.json',
  'extensions.json',
]);
