import { BottomHalfModal } from '@/kit/components/modals/BottomHalfModal';
import type { ScreenProps } from '@/navigation/go';
import { AUTOMATION_NAME } from '../records';

export function AutomationsScreen({ navigation }: ScreenProps) {
  return <BottomHalfModal visible title={AUTOMATION_NAME} onHide={() => navigation.goBack()} />;
}
