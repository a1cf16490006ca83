import { isOneOf } from '../../foundation/validate/records.ts';
import { withoutAbsent } from '../../foundation/withoutAbsent.ts';
import { unlessEmpty } from '../checks/strictReader.ts';
import { foldOptions, type OptionFixups } from './foldOptions.ts';
import {
  type Product,
  type ProductComparison,
  type ProductOption,
  type ProductSpec,
  type ProductVariant,
  SHOPPING_LIMITS as limits,
} from './product.ts';
import { ProductPartsReader } from './productPartsReader.ts';

/** Refuses the least it can: a bad field or element is dropped, and the Bot is told. One reader for each read. */
export class ShoppingCardReader extends ProductPartsReader {
  readonly alternatives: boolean;
  readonly fixups: OptionFixups = { namesAdded: 0, valuesAdded: 0, recased: 0 };

  constructor({ strict, alternatives }: { strict: boolean; alternatives: boolean }) {
    super({ strict });
    this.alternatives = alternatives;
  }

  /** An alternative has no alternatives of its own. */
  product(label: string, value: unknown, withAlternatives = this.alternatives): Product | undefined {
    const fields = this.fieldsOf(label, value);
    const title = fields?.text('title', 'title', 'required');
    if (!fields || !title) return undefined;
    const { given } = fields;
    const listOf = <Item>(
      name: 'images' | 'options' | 'specs' | 'links' | 'reasons' | 'alternatives',
      read: (path: string, element: unknown) => Item | undefined,
    ) =>
      this.optionalList(
        `${label}.${name}`,
        given[name],
        (path, element) => read(path, element),
        limits[name],
      );

    const images = listOf('images', (path, image) => this.url(path, image, 'required')) ?? [];
    const listed = this.withoutRepeatedNames(label, listOf('options', this.option.bind(this)) ?? []);
    const { options, variants } = this.variants(label, given.variants, listed);
    if (variants.length === 0) return undefined;
    this.remarkOn(label, variants);
    const specs = listOf('specs', this.spec.bind(this));
    const keySpec = this.keySpec(label, fields.text('keySpec', 'short'), specs);
    return withoutAbsent({
      productId: fields.text('productId', 'line'),
      searchCountry: fields.text('searchCountry', 'line'),
      title,
      brand: this.brand(`${label}.brand`, given.brand),
      images,
      rating: this.rating(`${label}.rating`, given.rating),
      reviewSummary: fields.text('reviewSummary', 'detail'),
      about: fields.text('about', 'about'),
      specs,
      links: listOf('links', this.link.bind(this)),
      options: unlessEmpty(options),
      variants,
      badge: fields.text('badge', 'short'),
      note: fields.text('note', 'note'),
      keySpec,
      reasons: listOf('reasons', this.reason.bind(this)),
      similar: fields.text('similar', 'line'),
      alternatives: withAlternatives
        ? listOf('alternatives', (path, other) => this.product(path, other, false))
        : undefined,
      canTryOn: given.canTryOn === true || undefined,
    });
  }

  private withoutRepeatedNames(label: string, options: ProductOption[]): ProductOption[] {
    const firsts = options.filter((option) => option === options.find(({ name }) => name === option.name));
    if (firsts.length < options.length) this.refuse(`${label}.options repeats an option name.`);
    return firsts;
  }

  private variants(label: string, value: unknown, listed: ProductOption[]) {
    const { options, picks, fixups } = foldOptions(
      listed,
      Array.isArray(value) ? value.slice(0, limits.variants) : [],
    );
    for (const name of ['namesAdded', 'valuesAdded', 'recased'] as const) this.fixups[name] += fixups[name];

    const notesByCombination = new Map<string, string[]>();
    const readVariant = (path: string, given: unknown, index: number) => {
      const pick = picks[index];
      const variant = this.variant(path, given, pick);
      if (!variant || pick?.kind !== 'picked') return undefined;
      const combination = JSON.stringify(options.map(({ name }) => pick.values.get(name) ?? ''));
      const earlierNotes = notesByCombination.get(combination);
      if (earlierNotes) return this.refuse(repetitionSentence(path, earlierNotes, pick.recasedNotes));
      notesByCombination.set(combination, pick.recasedNotes);
      return variant;
    };
    return {
      options,
      variants: this.list(`${label}.variants`, value, 1, readVariant, limits.variants) ?? [],
    };
  }

  /** Worth telling the Bot, but no reason to drop anything. */
  private remarkOn(label: string, variants: ProductVariant[]): void {
    const selected = variants.filter((variant) => variant.selected).length;
    if (selected > 1)
      this.errors.push(`${label} marks ${selected} variants selected; mark one, or none to use the first.`);
    const currencies = new Set(variants.flatMap(({ offers }) => offers.map(({ price }) => price.currency)));
    if (currencies.size > 1)
      this.errors.push(`${label} mixes currencies (${[...currencies].join(', ')}); use one per product.`);
  }

  private keySpec(label: string, keySpec: string | undefined, specs: ProductSpec[] = []): string | undefined {
    const labels = specs.map((spec) => spec.label);
    if (keySpec === undefined || labels.includes(keySpec)) return keySpec;
    return this.refuse(
      `${label}.keySpec "${keySpec}" isn't one of its specs: ${labels.join(', ') || 'none'}.`,
    );
  }

  compare(value: unknown, products: readonly Product[]): ProductComparison | undefined {
    const fields = this.fieldsOf('compare', value, 'optional');
    if (!fields) return undefined;
    const { min, max } = limits.compareProducts;
    if (products.length < min || products.length > max)
      return this.refuse(`compare needs ${min} to ${max} products; this card has ${products.length}.`);
    const readRow = (path: string, row: unknown) => this.compareRow(path, row, products);
    const rows = unlessEmpty(this.list('compare.rows', fields.given.rows, 1, readRow, limits.compareRows));
    return rows && withoutAbsent({ rows, verdict: fields.text('verdict', 'note') });
  }

  private compareRow(path: string, value: unknown, products: readonly Product[]) {
    const fields = this.fieldsOf(path, value);
    const spec = fields?.text('spec', 'short', 'required');
    if (!fields || !spec) return undefined;
    const lacking = products.filter(({ specs }) => !specs?.some(({ label }) => label === spec));
    if (spec !== 'price' && spec !== 'rating' && lacking.length > 0) {
      const titles = lacking.map(({ title }) => title).join(', ');
      return this.refuse(`${path}.spec "${spec}" is missing on ${titles}; every compared product needs it.`);
    }
    const { better } = fields.given;
    return { spec, ...(isOneOf(['high', 'low'], better) && { better }) };
  }
}

/** Variants that were re-cased alike were equal from the start. */
function repetitionSentence(path: string, earlierNotes: string[], notes: string[]): string {
  const repeats = `${path} repeats a combination another variant already lists`;
  if (earlierNotes.join() === notes.join()) return `${repeats}.`;
  const recased = [...earlierNotes, ...notes].join('; ');
  return `${repeats} once case is ignored (${recased}); list them as one variant with both variants' offers.`;
}
