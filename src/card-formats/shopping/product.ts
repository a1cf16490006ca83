import type { CommerceMoney } from '../money/money.ts';

export const SHOPPING_LIMITS = {
  chars: { short: 40, label: 80, line: 200, note: 300, title: 200, detail: 600, about: 2000 },
  products: 12,
  images: 12,
  options: 5,
  optionValues: 40,
  variants: 100,
  offers: 8,
  policies: 6,
  specs: 30,
  links: 6,
  reasons: 6,
  alternatives: 8,
  followUps: 4,
  compareRows: 12,
  compareProducts: { min: 2, max: 5 },
} as const;

export const AVAILABILITIES = ['in_stock', 'low_stock', 'out_of_stock', 'preorder', 'backorder'] as const;
export const REASON_TONES = ['good', 'neutral', 'caution'] as const;

export interface Rating {
  value: number;
  count?: number;
  source?: string;
}

export interface Brand {
  name: string;
  url?: string;
  location?: string;
  rating?: Omit<Rating, 'source'>;
}

export interface ShoppingOffer {
  seller: string;
  url: string;
  price: CommerceMoney;
  /** Shown struck through. It is always above the price. */
  listPrice?: CommerceMoney;
  availability?: (typeof AVAILABILITIES)[number];
  delivery?: string;
  policies?: string[];
  checkoutUrl?: string;
  note?: string;
}

export interface ProductOption {
  name: string;
  values: { label: string; swatch?: string; image?: string }[];
}

export interface ProductVariant {
  /** Labels of the chosen values, by the name of their option. */
  options: Record<string, string>;
  image?: string;
  selected?: true;
  note?: string;
  offers: ShoppingOffer[];
}

export interface ProductSpec {
  label: string;
  value: string;
  detail?: string;
}

export interface ProductLink {
  label: string;
  url: string;
}

export interface ProductReason {
  tone: (typeof REASON_TONES)[number];
  title: string;
  detail?: string;
}

export interface Product {
  productId?: string;
  searchCountry?: string;
  title: string;
  brand?: Brand;
  images: string[];
  rating?: Rating;
  reviewSummary?: string;
  about?: string;
  specs?: ProductSpec[];
  links?: ProductLink[];
  options?: ProductOption[];
  variants: ProductVariant[];
  badge?: string;
  note?: string;
  /** The label of the spec that matters most. */
  keySpec?: string;
  reasons?: ProductReason[];
  similar?: string;
  alternatives?: Product[];
  canTryOn?: true;
}

export interface ProductComparison {
  rows: { spec: string; better?: 'high' | 'low' }[];
  verdict?: string;
}
