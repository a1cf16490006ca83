/**
 * One "’" makes the engine hold a whole file at two bytes a character. Tagged templates keep theirs, since escapes
 * would show in them.
 */
export const plainCode = { charset: 'ascii', comments: { jsdoc: false } } as const;
