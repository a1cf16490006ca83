import type { Product, ProductOption, ProductVariant } from '../../../../card-formats/shopping/product.ts';
import { ownMember } from '../../../../foundation/validate/records.ts';
import { isOutOfStock } from '../../../chat/cards/shopping/shoppingFacts.ts';
import type { SelectedOptions } from '../../../chat/cards/shopping/variantImages.ts';

export interface OptionValueEntry {
  value: ProductOption['values'][number];
  /** `unpriced`: no variant covers this combination. */
  state: 'available' | 'unavailable' | 'unpriced';
  isSelected: boolean;
}

export type FoldedOption = Record<'values' | 'preview' | 'folded', OptionValueEntry[]>;

const FOLD_THRESHOLD = 8;

const isAvailable = ({ offers }: ProductVariant) => offers.some((offer) => !isOutOfStock(offer));

const allows = ({ options }: ProductVariant, selection: SelectedOptions) =>
  Object.entries(selection).every(([name, value]) => (ownMember(options, name) ?? value) === value);

function stateOf(variants: readonly ProductVariant[], selection: SelectedOptions): OptionValueEntry['state'] {
  const matching = variants.filter((variant) => allows(variant, selection));
  if (matching.length === 0) return 'unpriced';
  return matching.some(isAvailable) ? 'available' : 'unavailable';
}

/** An option's values in the order shown: those that can never be had go last, and behind "more" when there are many. */
export function foldOptionValues(
  { variants }: Pick<Product, 'variants'>,
  selection: SelectedOptions,
  option: ProductOption,
): FoldedOption {
  const { name } = option;
  // If the variants cover every value, one without an available variant can never be chosen.
  const isJudgedPerVariant = option.values.every(({ label }) =>
    variants.some(({ options }) => ownMember(options, name) === label),
  );
  const isNeverChoosable = ({ value: { label } }: OptionValueEntry) =>
    isJudgedPerVariant
      ? !variants.some((variant) => allows(variant, { [name]: label }) && isAvailable(variant))
      : [{}, ...variants.map(({ options }) => options)].every(
          (others) => stateOf(variants, { ...others, [name]: label }) === 'unavailable',
        );

  const entries = option.values.map((value) => ({
    value,
    state: stateOf(variants, { ...selection, [name]: value.label }),
    isSelected: ownMember(selection, name) === value.label,
  }));
  const { first = [], last = [] } = Object.groupBy(entries, (entry) =>
    isNeverChoosable(entry) ? 'last' : 'first',
  );
  const values = [...first, ...last];
  const folded = values.slice(first.length || FOLD_THRESHOLD).filter(({ isSelected }) => !isSelected);
  if (values.length <= FOLD_THRESHOLD || folded.length <= 1) return { values, preview: values, folded: [] };
  return { values, preview: values.filter((entry) => !folded.includes(entry)), folded };
}
