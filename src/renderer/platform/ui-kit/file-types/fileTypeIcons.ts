import { tokenVariable } from '../../theme/tokenOps.ts';
import './font.css';
import { glyphCodes } from './glyphCodes.ts';

export interface FileTypeIcon {
  /** A glyph of the font "ui-file-types". */
  char: string;
  /** Evens out glyphs that were drawn much larger or smaller than the others. */
  glyphScale: number;
  color: string;
  /** The theme's nearest colour, for `semanticColorVar`. */
  semanticColor: string;
}

const colors = {
  blue: ['#519aba', 'iconBluePrimary'],
  green: ['#8dc149', 'iconGreenPrimary'],
  grey: ['#6d8086', 'iconTertiary'],
  orange: ['#e37933', 'iconOrangePrimary'],
  pink: ['#f55385', 'iconMagentaPrimary'],
  purple: ['#a074c4', 'iconPurplePrimary'],
  red: ['#cc3e44', 'iconRedPrimary'],
  white: ['#d4d7d6', 'iconSecondary'],
  yellow: ['#cbcb41', 'iconYellowPrimary'],
} as const;

const glyphScales: Partial<Record<keyof typeof glyphCodes, number>> = {
  css: 1.15,
  default: 1.2,
  go2: 0.75,
  gradle: 0.85,
  npm: 0.85,
  puppet: 0.8,
  terraform: 0.8,
  xml: 1.25,
};

type Look = `${keyof typeof glyphCodes} ${keyof typeof colors}`;

/** Whole names, in lower case. */
const specialFiles = tableOf({
  'git grey': '.gitattributes .gitconfig .gitignore .gitkeep',
  'license yellow': 'license',
  'bazel green': 'build build.bazel workspace workspace.bazel',
  'docker blue': 'dockerfile containerfile docker-compose.yml docker-compose.yaml compose.yml compose.yaml',
  'bower orange': 'bower.json',
  'firebase orange': 'firebase.json firestore.rules storage.rules',
  'godot red': 'project.godot',
  'ionic blue': 'ionic.config.json',
  'karma green': 'karma.conf.js karma.conf.ts karma.conf.cjs karma.conf.mjs',
  'platformio orange': 'platformio.ini',
  'puppet yellow': 'puppetfile',
  'makefile orange': 'gnumakefile makefile',
});

/** Without the leading dot; a longer one says more than its last part alone. */
const extensions = tableOf({
  'default white': 'default txt log',
  'audio purple': 'mp3 m4a ogg wav flac aac opus',
  'c blue': 'c',
  'c purple': 'h',
  'c-sharp blue': 'cs',
  'clojure green': 'clj cljs cljc edn',
  'config grey': 'config cfg conf ini toml env editorconfig properties',
  'cpp blue': 'cc cpp cxx c++',
  'cpp purple': 'hh hpp hxx h++',
  'css blue': 'css css.map',
  'csv green': 'csv tsv',
  'dart blue': 'dart',
  'db pink': 'sql sqlite db',
  'elixir purple': 'ex exs',
  'elm blue': 'elm',
  'eslint purple': 'eslintrc eslintrc.js eslintrc.cjs eslintrc.json eslintrc.yml',
  'f-sharp blue': 'fs fsx',
  'favicon yellow': 'ico',
  'font red': 'ttf otf woff woff2 eot',
  'git grey': 'gitmodules',
  'go2 blue': 'go',
  'godot blue': 'gd tscn tres',
  'gradle blue': 'gradle',
  'graphql pink': 'graphql graphqls gql',
  'haskell purple': 'hs lhs',
  'html orange': 'html htm xhtml',
  'image purple': 'avif bmp gif heic jpeg jpg png tif tiff webp',
  'java red': 'java jar class',
  'javascript orange': 'spec.js test.js spec.mjs test.mjs',
  'javascript yellow': 'js js.map cjs mjs mjs.map',
  'json yellow': 'json json5 jsonc jsonl',
  'julia purple': 'jl',
  'kotlin orange': 'kt kts',
  'less blue': 'less',
  'lock green': 'key cert cer crt pem lock',
  'lua blue': 'lua',
  'markdown blue': 'md markdown mdx',
  'mustache orange': 'mustache handlebars hbs',
  'notebook blue': 'ipynb',
  'npm red': 'npmignore npmrc',
  'ocaml orange': 'ml mli',
  'pdf red': 'pdf',
  'perl blue': 'pl pm',
  'photoshop blue': 'psd',
  'php purple': 'php',
  'powershell blue': 'ps1 psd1 psm1',
  'prisma blue': 'prisma',
  'python blue': 'py pyi',
  'R blue': 'r rmd',
  'react blue': 'jsx tsx',
  'react orange': 'spec.jsx test.jsx spec.tsx test.tsx',
  'ruby red': 'rb erb',
  'rust grey': 'rs',
  'sass pink': 'sass scss',
  'scala red': 'scala',
  'shell green': 'sh bash zsh fish bashrc zshrc profile',
  'svelte red': 'svelte',
  'svg purple': 'svg',
  'swift orange': 'swift',
  'terraform purple': 'tf tf.json tfvars',
  'tex blue': 'tex sty bib',
  'typescript blue': 'ts mts cts',
  'typescript orange': 'spec.ts test.ts',
  'video pink': 'avi mkv mov mp4 mpg webm',
  'vue green': 'vue',
  'wasm purple': 'wasm wat',
  'windows blue': 'bat cmd exe',
  'word blue': 'doc docx odt rtf',
  'xls green': 'xls xlsx ods',
  'xml orange': 'xml plist',
  'yml purple': 'yml yaml',
  'zig orange': 'zig',
  'zip grey': 'zip gz tar tar.gz tgz bz2 xz 7z rar',
});

export function fileIconForPath(path: string): FileTypeIcon {
  const name = path.split(/[/\\]/).at(-1)!.toLowerCase();
  const parts = name.split('.');
  const longestFirst = parts.map((_, index) => parts.slice(index).join('.')).slice(1);
  const hidden = name.startsWith('.') ? extensions.get(parts[1]!) : undefined;
  const known =
    specialFiles.get(name) ?? hidden ?? longestFirst.map((key) => extensions.get(key)).find(Boolean);
  return known ?? extensions.get('default')!;
}

/** "iconYellowPrimary" is the variable `--mivren-icon-yellow-primary`. */
export const semanticColorVar: (name: string) => string = tokenVariable;

function tableOf(rows: Partial<Record<Look, string>>): ReadonlyMap<string, FileTypeIcon> {
  const table = new Map<string, FileTypeIcon>();
  for (const [look, names] of Object.entries(rows)) {
    const [glyph, hue] = look.split(' ') as [keyof typeof glyphCodes, keyof typeof colors];
    const [color, semanticColor] = colors[hue];
    const glyphScale = glyphScales[glyph] ?? 1;
    const icon = { char: String.fromCodePoint(glyphCodes[glyph]), glyphScale, color, semanticColor };
    for (const name of (names ?? '').split(' ')) table.set(name, icon);
  }
  return table;
}
