const aliases = {
  typescript: 'ts cts mts',
  javascript: 'js cjs mjs',
  python: 'py starlark',
  rust: 'rs',
  markdown: 'md',
  shellscript: 'bash sh shell zsh',
  yaml: 'yml',
  cpp: 'c++',
  csharp: 'c# cs',
  fsharp: 'f# fs',
  kotlin: 'kt kts',
  ruby: 'rb',
  dockerfile: 'docker',
  elixir: 'ex exs',
  erlang: 'erl',
  haskell: 'hs',
  ocaml: 'ml',
  clojure: 'clj',
  lisp: 'common-lisp',
  terraform: 'tf tfvars',
  proto: 'protobuf',
  regexp: 'regex',
  graphql: 'gql',
  ini: 'properties',
  julia: 'jl',
  lean: 'lean4',
  tlaplus: 'tla tla+',
  'objective-c': 'objc',
  makefile: 'make',
  latex: 'tex',
  powershell: 'ps ps1 pwsh',
};

const languageByAlias = new Map(
  Object.entries(aliases).flatMap(([language, names]) => names.split(' ').map((name) => [name, language])),
);

export const resolveLanguage = (name: string): string => languageByAlias.get(name) ?? name;
