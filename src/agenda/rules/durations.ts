interface DurationWords {
  hour: string;
  hours: string;
  minutes: string;
}

/** "45 minutes", "1 Hour", "2 Hours & 5 minutes". Nothing for no time. */
export function durationText(total: number, words: DurationWords): string {
  const hours = Math.floor(total / 60);
  const minutes = Math.round(total % 60);
  const parts = [
    hours && `${hours} ${hours === 1 ? words.hour : words.hours}`,
    minutes && `${minutes} ${words.minutes}`,
  ];
  return parts.filter(Boolean).join(' & ');
}
