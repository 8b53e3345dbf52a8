import '@/shell/allModels';
import { render, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';
import { LayerHost } from '@/kit/components/modals/Layer';
import { GoalModel } from '../models/GoalModel';
import type { RankedMember } from '../models/goalReads';
import { GoalProgressBoard } from './GoalProgressBoard';

test('of the milestones that a member has stored as reached no more is laid out than people have', async () => {
  const reached = (id: string, completedMilestones: string[]) =>
    ({ id, name: id, currentProgress: 0, completedMilestones }) as unknown as RankedMember;
  const members = [reached('Maya', ['Buy a boat', 'Set sail']), reached('Theo', ['กขคงจฉชซ'.repeat(1200)])];
  vi.spyOn(GoalModel, 'getRanking').mockResolvedValue(members);
  render(
    <>
      <GoalProgressBoard folder={{ id: 'alps' }} onClose={() => {}} />
      <LayerHost />
    </>,
  );
  await screen.findByText(/Buy a boat, Set sail$/);
  expect(screen.getByText(/กขคง/).textContent?.length).toBeLessThan(2500);
});
