/*
 * Draws the controls of an app's card and runs the chosen binding for the post. A binding with
 * bindings of its own becomes a menu that runs the picked child, and any other becomes a button
 * that runs itself. Running resolves to a second function, which must be called to finish the
 * call.
 */
import { View } from 'react-native';
import { CardButton, costOfControl } from '@/components/post/card/CardButton';
import { CardMenu } from '@/components/post/card/CardMenu';
import { getCardStyles } from '@/components/post/card/card_styles';
import type { PostRow } from '@/components/post/post_row';
import { Portion } from '@/components/post/show_more/Portion';
import { AppBindingLocations } from '@/constants/apps';
import { useTheme } from '@/theme/theme_context';
import type { AppBinding } from '@/types/app';
import type { DialogOption } from '@/types/integration';
import { logDebug } from '@/utils/log';
import { usePostBinding } from './use_post_binding';

/** Draws the controls of an app's card. `bindings` must be cleaned: each has an app, a unique label and an action. */
export function EmbeddedSubBindings({ bindings, ...shared }: { bindings: readonly AppBinding[] } & SharedProps) {
  const { controls } = getCardStyles(useTheme());
  return (
    <Portion part={`${shared.part} controls`} items={bindings} costOf={costOfControl}>
      {(shown) => (
        <View style={controls}>
          {shown.map((binding) => {
            const Control = binding.bindings?.length ? MenuBinding : ButtonBinding;
            return <Control key={binding.label} {...shared} binding={binding} />;
          })}
        </View>
      )}
    </Portion>
  );
}

interface SharedProps {
  /** What the card is within the list. */
  part: string;
  row: PostRow;
  location: string;
}

interface ControlProps extends SharedProps {
  binding: AppBinding;
}

function ButtonBinding({ part, binding, row, location }: ControlProps) {
  // This keeps the thread out of the place that the app is told. The answer still goes to the
  // right thread, because the hook passes that separately.
  const run = usePostBinding({ ...row, location, tellsThread: false });
  const call = async () => {
    // The location gets its prefix in a copy, so the card's binding stays as it is and a second
    // press doesn't add the prefix twice.
    const finish = await run({ ...binding, location: AppBindingLocations.IN_POST + binding.location });
    // A button doesn't wait for the end or use the result, whereas a menu returns it.
    void finish();
  };
  return <CardButton control={`${part} ${binding.label}`} label={binding.label ?? ''} onPress={call} />;
}

function MenuBinding({ part, binding: { label, bindings = [] }, row, location: screen }: ControlProps) {
  const run = usePostBinding({ ...row, location: screen });
  // The location serves as the option's value, by which `call` finds the binding again. If two
  // children share a location, the first one is run.
  const options = bindings.map(({ label: text = '', location: value = '' }) => ({ text, value }));
  const call = async ({ value }: DialogOption) => {
    const picked = bindings.find(({ location }) => location === value);
    if (!picked) {
      logDebug('Trying to select element not present in binding.');
      return false;
    }
    const finish = await run(picked);
    return finish();
  };
  return (
    <CardMenu control={`${part} ${label}`} postId={row.post.id} onPick={call} options={options} placeholder={label} />
  );
}
