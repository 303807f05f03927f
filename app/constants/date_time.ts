export const DateTime = {
  SECONDS: {
    MINUTE: 60,
    HOUR: 3600,
    DAY: 86_400,
    DAYS_30: 2_592_000,
    DAYS_31: 2_678_400,
    DAYS_365: 31_536_000,
    DAYS_366: 31_622_400,
  },
} as const;
