export type JsonType = 'null' | 'boolean' | 'number' | 'string' | 'array' | 'object';

/** The small part of JSON Schema that describes a gateway's replies. Members that it doesn't name are free. */
export interface ReplySchema {
  type?: JsonType | readonly JsonType[];
  const?: string | number | boolean | null;
  required?: readonly string[];
  properties?: Readonly<Record<string, ReplySchema>>;
  items?: ReplySchema;
  anyOf?: readonly ReplySchema[];
}
