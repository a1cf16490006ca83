import type { Product, ProductVariant } from '../../../../card-formats/shopping/product.ts';
import { ownMember } from '../../../../foundation/validate/records.ts';

/** From option name to the label of the chosen value. It may name only some options. */
export type SelectedOptions = Readonly<Record<string, string>>;

function differOnlyIn(name: string, { options: a }: ProductVariant, { options: b }: ProductVariant): boolean {
  const differing = Object.keys({ ...a, ...b }).filter((each) => ownMember(a, each) !== ownMember(b, each));
  return differing.length === 1 && differing[0] === name;
}

/** Whether each value of the option goes with one picture only. */
function decidesImage(name: string, variants: readonly ProductVariant[]): boolean {
  const byValue = Map.groupBy(variants, ({ options }) => ownMember(options, name));
  return [...byValue.values()].every((group) => group.every(({ image }) => image === group[0]?.image));
}

/** The option values that a picture stands for: the red one for red, but for no size. */
export function imageOptionBindingOf(
  variants: readonly ProductVariant[],
  image: string,
): Map<string, Set<string>> {
  const pictured = variants.filter((variant) => variant.image);
  const showing = pictured.filter((variant) => variant.image === image);
  const binding = new Map<string, Set<string>>();
  for (const name of new Set(showing.flatMap(({ options }) => Object.keys(options)))) {
    const values = new Set(showing.flatMap(({ options }) => ownMember(options, name) ?? []));
    const contradicts = (other: ProductVariant) => {
      const value = ownMember(other.options, name);
      return other.image !== image && value !== undefined && !values.has(value);
    };
    const siblings = pictured.filter((other) => showing.some((own) => differOnlyIn(name, own, other)));
    const binds =
      siblings.length > 0
        ? siblings.some(contradicts)
        : pictured.some(contradicts) && decidesImage(name, pictured);
    if (binds) binding.set(name, values);
  }
  return binding;
}

/** The pictures that belong to a choice, its own first. */
export function productImagesFor(
  { variants, images }: Pick<Product, 'variants' | 'images'>,
  shown: ProductVariant | undefined,
  selection: SelectedOptions,
): string[] {
  const chosen = { ...shown?.options, ...selection };
  const judge = (image: string) => {
    const bound = [...imageOptionBindingOf(variants, image)].flatMap(([name, values]) => {
      const value = ownMember(chosen, name);
      if (value === undefined) return [];
      return [
        {
          isOwn: values.has(value),
          isOffered: variants.some(({ options }) => ownMember(options, name) === value),
        },
      ];
    });
    const matches = bound.some(({ isOwn }) => isOwn);
    return { matches, fits: bound.every(({ isOwn, isOffered }) => isOwn || (!isOffered && matches)) };
  };
  const onlyMatch = () => {
    const matching = [...new Set(variants.flatMap(({ image }) => image ?? []))].filter((image) => {
      const { matches, fits } = judge(image);
      return matches && fits;
    });
    return matching.length === 1 ? matching : [];
  };
  const lead = shown?.image ? [shown.image] : onlyMatch();
  const fitting = [...lead, ...images.filter((image) => judge(image).fits)];
  return [...new Set(fitting.length > 0 ? fitting : images)];
}
