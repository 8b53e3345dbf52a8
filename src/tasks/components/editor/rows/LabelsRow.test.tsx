import { render, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';
import type { GoalRecord } from '@/folders/records';
import '@/shell/allModels';
import { newDraft } from '../draft';
import { LabelsRow } from './LabelsRow';

test('a task that is open names its labels as the board does, also when a colleague has renamed or deleted them', () => {
  const labelsArray = [
    { id: 1, text: 'Old' },
    { id: 2, text: 'Gone' },
  ];
  const draft = { ...newDraft({ now: 0, userId: 'maya', duration: null }), labelsArray };
  const row = { draft, change: vi.fn(), isReadOnly: true, waitFor: vi.fn(), onEdit: vi.fn() };
  render(<LabelsRow {...row} folder={{ id: 'boat', labelsArray: [{ id: 1, text: 'New' }] } as GoalRecord} />);
  expect(screen.getAllByRole('button').map(({ textContent }) => textContent)).toEqual(['New']);
});
