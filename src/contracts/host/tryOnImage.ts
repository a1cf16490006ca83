/** A picture of the user wearing a product, as the backend sends it. */
export interface TryOnImageRow {
  id: string;
  productId: string;
  variantOptions: Readonly<Record<string, string>>;
  imageUrl: string;
  createdAtMs: bigint;
}

export interface TryOnImage {
  id: string;
  productId: string;
  variantOptions: Record<string, string>;
  imageUrl: string;
  createdAtMs: number;
}

export const orvoBotTryOnImageOf = (row: TryOnImageRow): TryOnImage => ({
  id: row.id,
  productId: row.productId,
  variantOptions: { ...row.variantOptions },
  imageUrl: row.imageUrl,
  createdAtMs: Number(row.createdAtMs),
});
