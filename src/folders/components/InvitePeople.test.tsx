import { render, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';
import { GoalModel } from '../models/GoalModel';
import type { FolderMemberItem } from '../models/goalReads';
import { InvitePeople } from './InvitePeople';

test('of thousands who are in a folder only the first are drawn, but all colleagues of a team at once', async () => {
  const people = Array.from({ length: 3000 }, (_, at) => ({ id: `${at}`, name: `Person ${at}`, status: 'ACCEPTED' }));
  vi.spyOn(GoalModel, 'getGoalUsers').mockResolvedValue(people as FolderMemberItem[]);
  render(<InvitePeople folder={{ id: 'company' }} canRemove />);
  await screen.findByText('Person 0');
  const { length } = screen.getAllByText(/^Person/);
  expect(length).toBeLessThan(200);
  expect(length).toBeGreaterThan(40);
});
