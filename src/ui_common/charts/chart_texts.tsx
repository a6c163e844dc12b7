import type { ChartsLocaleText } from '@mui/x-charts/locales';

interface Described {
  readonly formattedValue: string;
  readonly seriesLabel?: string;
}

/** What a screen reader says of a point, bar or slice that the arrow keys lead to. */
export const chartTexts: Partial<ChartsLocaleText> = {
  lineDescription: ({ formattedXValue, formattedYValue }) => `${formattedXValue}，${formattedYValue}`,
  barDescription: ({ formattedCategoryValue, formattedValue }) =>
    `${formattedCategoryValue}，${formattedValue}`,
  pieDescription: ({ seriesLabel = '', formattedValue }: Described) => `${seriesLabel}，${formattedValue}`,
};
