import { render, screen } from '@testing-library/react';
import type { ReactElement } from 'react';
import { afterEach, expect, test, vi } from 'vitest';
import { MonthCalendar } from './MonthCalendar';

// It comes as JSX, which tests can't read. The header is ours.
vi.mock('react-native-calendars', () => ({
  Calendar: ({ renderHeader }: { renderHeader(): ReactElement }) => renderHeader(),
}));

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllEnvs();
});

test('opens at the month of the person’s own clock', () => {
  vi.stubEnv('TZ', 'Europe/Berlin');
  vi.useFakeTimers({ now: new Date('2026-12-31T23:30:00Z') });
  render(<MonthCalendar />);
  expect(screen.getByRole('heading').textContent).toBe('January 2027');
});

test('names month and weekdays in the language of its reader', () => {
  render(<MonthCalendar selected="2027-03-01" language="de" />);
  expect(screen.getByRole('heading').textContent).toBe('März 2027');
  expect(screen.getByText('So').parentElement?.textContent).toBe('SoMoDiMiDoFrSa');
  // The days below are those of this calendar, also for people who use another one.
  render(<MonthCalendar selected="2027-03-01" language="th" />);
  expect(screen.getAllByRole('heading').at(-1)?.textContent).toMatch(/2027/);
});
