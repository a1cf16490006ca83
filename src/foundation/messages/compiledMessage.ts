/** A message as the build makes it: its pieces in order. */
export type CompiledMessage = readonly MessageToken[];

/**
 * Plain text, an argument, or a choice by an argument. Inside a plural's forms, the text "#" stands for the
 * number. Plain text may hold tags such as `<0>` and `</0>`, for elements that the caller passes.
 */
export type MessageToken =
  | string
  | readonly [argument: string]
  | readonly [argument: string, kind: 'plural' | 'select', forms: Readonly<Record<string, CompiledMessage>>];

export interface Catalog {
  /** The language of the texts, whose plural rules apply. */
  locale: string;
  messages: Readonly<Record<string, CompiledMessage>>;
}

export type MessageValues = Readonly<Record<string, string | number>>;
