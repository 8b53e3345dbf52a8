export interface ChartData {
  labels: string[];
  datasets: {
    data: number[];
    color?: string;
    /** Of single bars. */
    colors?: readonly string[];
    strokeWidth?: number;
  }[];
  /** Names of the datasets. */
  legend?: string[];
}

export const hasPoints = (data?: ChartData | null): data is ChartData =>
  !!data?.datasets.some((set) => set.data.length);

/**
 * Anybody may have stored any number of theirs for others to see. Below zero the chart control would draw line after line
 * until the page ends.
 */
export const drawable = (data: ChartData): ChartData => ({
  ...data,
  datasets: data.datasets.map((set) => ({
    ...set,
    data: set.data.map((value) => Math.min(Number.MAX_SAFE_INTEGER, Math.max(0, Number(value) || 0))),
  })),
});

/** Round numbers up to the largest value, whole ones and at most five. */
export function valueAxis({ datasets }: ChartData): { step: number; sections: number } {
  const largest = Math.max(1, ...datasets.flatMap(({ data }) => data));
  const power = 10 ** Math.floor(Math.log10(largest / 4));
  const step = Math.max(
    1,
    [1, 2, 2.5, 5, 10].map((part) => part * power).find((size) => size * 4 >= largest) ?? largest,
  );
  const whole = Math.ceil(step);
  return { step: whole, sections: Math.ceil(largest / whole) };
}

/** Every how many points a label has room, so that none runs into the next. */
export const labelStep = (count: number, width: number, labelWidth: number): number =>
  Math.max(1, Math.ceil((count * labelWidth) / Math.max(1, width)));

/** What the chart shows, for people who hear it. */
export function chartWords({ labels, datasets, legend }: ChartData, prefix: string, suffix: string): string {
  const lines = datasets.map(({ data }, set) => {
    const values = data.map((value, at) => `${labels[at] ?? ''} ${prefix}${Math.round(value)}${suffix}`.trim());
    return [legend?.[set], values.join(', ')].filter(Boolean).join(': ');
  });
  return lines.join('. ');
}
