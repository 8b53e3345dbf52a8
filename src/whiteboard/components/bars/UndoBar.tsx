import { ToolButton } from '@/kit/components/ToolButton';
import type { Act } from '../../models/boardActions';
import { Bar, buttonName } from './Bar';
import { redoIcon, undoIcon } from './boardIcons';

interface UndoBarProps {
  canUndo?: boolean;
  canRedo?: boolean;
  act: Act;
}

export function UndoBar({ canUndo, canRedo, act }: UndoBarProps) {
  return (
    <Bar>
      <ToolButton icon={undoIcon} label={buttonName('undo')} disabled={!canUndo} onPress={() => act('undo')} />
      <ToolButton icon={redoIcon} label={buttonName('redo')} disabled={!canRedo} onPress={() => act('redo')} />
    </Bar>
  );
}
