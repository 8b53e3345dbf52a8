import { BottomHalfModal } from '@/kit/components/modals/BottomHalfModal';
import { Ntrans } from '@/translations/Ntrans';
import { TeamInvitation } from '@/users/components/people/TeamInvitation';

interface InviteSheetProps {
  visible: boolean;
  onHide: () => void;
  onInvited: () => void;
}

export function InviteSheet({ visible, onHide, onInvited }: InviteSheetProps) {
  return (
    <BottomHalfModal
      isCard
      visible={visible}
      title={Ntrans.getT(Ntrans.getAll().invite_user_to_your_team)}
      onHide={onHide}
    >
      <TeamInvitation
        onInvited={() => {
          onHide();
          onInvited();
        }}
      />
    </BottomHalfModal>
  );
}
