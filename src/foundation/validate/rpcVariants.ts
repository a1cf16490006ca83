import { isKeyOf, isUnknownRecord } from './records.ts';
import {
  type CheckedRecord,
  type RpcFields,
  type RpcValidator,
  refused,
  rpcLiteral,
  rpcObject,
  rpcValidator,
  valueKindOf,
} from './rpcValidator.ts';

type VariantOf<Tag extends string, Shapes> = {
  [Name in keyof Shapes & string]: { [Key in Tag]: Name } & CheckedRecord<Shapes[Name]>;
}[keyof Shapes & string];

/**
 * A record whose other fields follow from the text in one of them. Unlike a union of objects, it can say which
 * field of the variant was wrong.
 */
export function rpcVariants<
  const Tag extends string,
  const Shapes extends Readonly<Record<string, RpcFields>>,
>(tag: Tag, shapes: Shapes): RpcValidator<VariantOf<Tag, Shapes>> {
  const names = Object.keys(shapes);
  const variants: Readonly<Record<string, RpcValidator<unknown>>> = Object.fromEntries(
    names.map((name) => [name, rpcObject({ [tag]: rpcLiteral(name), ...shapes[name] })]),
  );
  const tagExpects = names.map((name) => JSON.stringify(name)).join(' | ');
  return rpcValidator('object', (value, path) => {
    if (!isUnknownRecord(value)) return refused(path, 'object', valueKindOf(value));
    const name = Object.hasOwn(value, tag) ? value[tag] : undefined;
    if (!isKeyOf(variants, name)) return refused([...path, tag], tagExpects, valueKindOf(name));
    return variants[name]!.check(value, path) as ReturnType<RpcValidator<VariantOf<Tag, Shapes>>['check']>;
  });
}
