const FORMAT = /^(\$)?(0?,0?)?(?:\.(\d))?([f%])?$/;

/** A format such as "$,.2f" or ".1%" sets the dollar or percent sign, the grouping of thousands and the decimals. */
export function formatValue(value: number, format: unknown): string {
  const written = FORMAT.exec(typeof format === 'string' ? format.trim() : ',');
  const [, dollar = '', grouping, decimals, unit] = written ?? ['', '', ','];
  return (
    dollar +
    value.toLocaleString('en-US', {
      style: unit === '%' ? 'percent' : 'decimal',
      useGrouping: grouping !== undefined,
      minimumFractionDigits: Number(decimals ?? 0),
      maximumFractionDigits: Number(decimals ?? 2),
    })
  );
}
