import { useCallback, useState } from 'react';
import { ScrollView, View } from 'react-native';
import { AutoCompleteSelector } from '@/components/form/AutoCompleteSelector';
import { Preferences } from '@/constants';
import type { Theme } from '@/constants/preferences';
import { useAndroidHardwareBackHandler } from '@/hooks/navigation';
import { CustomThemeProvider } from '@/hooks/ThemeProvider';
import { SecurityManagerSingleton } from '@/managers/security_manager';
import { popTopScreen } from '@/navigation/navigation';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import type { DialogOption } from '@/types/integration';
import { changeOpacity } from '@/utils/theme/color';
import { previews } from './previews';
import { pickedValue, toOption } from './property_pickers';

const themes: Readonly<Record<string, Theme>> = Preferences.THEMES;
const BACKGROUNDS = [
  { value: 'center', text: 'Center channel' },
  { value: 'sidebar', text: 'Sidebar background' },
];

/** A screen for developers, with the shared components in each built-in theme. */
export function ComponentLibrary({ componentId }: { componentId: string }) {
  const styles = getStyleSheet(useTheme());
  const component = useChoice('Component', 'selectedComponent', Object.keys(previews).map(toOption));
  const theme = useChoice('Theme', 'selectedTheme', Object.keys(themes).map(toOption));
  const background = useChoice('Background', 'selectedBackground', BACKGROUNDS);
  useAndroidHardwareBackHandler(
    componentId,
    useCallback(() => void popTopScreen(componentId), [componentId]),
  );

  const shown = themes[theme.value] ?? Preferences.THEMES.denim;
  const Preview = previews[component.value];
  return (
    <ScrollView
      contentContainerStyle={styles.content}
      nativeID={SecurityManagerSingleton.getShieldScreenId(componentId)}
      style={styles.screen}
    >
      {component.picker}
      {theme.picker}
      {background.picker}
      <View
        style={[
          styles.preview,
          { backgroundColor: background.value === 'sidebar' ? shown.sidebarBg : shown.centerChannelBg },
        ]}
        testID="component_library.preview"
      >
        <CustomThemeProvider theme={shown}>{Preview && <Preview key={component.value} />}</CustomThemeProvider>
      </View>
    </ScrollView>
  );
}

/** The selected option, at first the first one, and the field that selects it. */
function useChoice(label: string, testID: string, options: readonly DialogOption[]) {
  const initial = options[0]?.value ?? '';
  const [value, setValue] = useState(initial);
  const picker = (
    <AutoCompleteSelector
      label={label}
      onSelected={(picked) => setValue(pickedValue(picked, initial))}
      optional
      options={options}
      selected={value}
      testID={testID}
    />
  );
  return { value, picker };
}

const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor }) => ({
  screen: { flex: 1, margin: 10 },
  content: { paddingBottom: 20 },
  preview: {
    borderColor: changeOpacity(centerChannelColor, 0.12),
    borderRadius: 4,
    borderWidth: 1,
    padding: 10,
  },
}));
