/**
 * What may cross between processes: plain data. Absent members stay absent and null stays null, since the
 * receivers' argument checks tell them apart. Anything else is refused where it is sent.
 */
export type Value =
  | string
  | number
  | boolean
  | null
  | undefined
  | Uint8Array
  | readonly Value[]
  | { readonly [name: string]: Value };
