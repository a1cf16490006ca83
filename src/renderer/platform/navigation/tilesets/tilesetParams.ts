import { rpcNumber, rpcObject, rpcOptional } from '../../../../foundation/validate/rpcValidator.ts';

/** The `params` of a tileset route that can show several tilesets: each has a number. */
export const tilesetParams = rpcOptional(rpcObject({ tileset: rpcOptional(rpcNumber()) }));
