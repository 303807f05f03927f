import { type RefObject, useEffect, useRef, useState } from 'react';
import {
  BackHandler,
  type NativeScrollEvent,
  type NativeSyntheticEvent,
  ScrollView,
  type ScrollViewInstance,
  StyleSheet,
  View,
  type ViewInstance,
} from 'react-native';
import { storeOnboardingViewedValue } from '@/actions/local/global';
import { Background } from '@/components/sign_in/Background';
import { Screens } from '@/constants';
import type { Theme } from '@/constants/preferences';
import { useSafeAreaInsets, useWindowDimensions } from '@/hooks/device';
import { useScreenSlide } from '@/hooks/use_screen_slide';
import { SecurityManagerSingleton } from '@/managers/security_manager';
import type { LaunchOptions } from '@/navigation/launch_options';
import { goToScreen } from '@/navigation/navigation';
import { loginAnimationOptions } from '@/navigation/navigation_options';
import { NavigationStoreSingleton } from '@/navigation/navigation_store';
import { useTheme } from '@/theme/theme_context';
import { FooterButtons } from './FooterButtons';
import { Paginator } from './Paginator';
import { PAGE } from './pager_motion';
import { SlideItem } from './SlideItem';
import { SLIDES } from './slides';

interface Props extends LaunchOptions {
  componentId: string;
  theme?: Theme;
}

/** Introduces the app to new users, in a few slides. */
export function Onboarding({ componentId, ...launch }: Props) {
  const theme = useTheme();
  const { top, bottom, left, right } = useSafeAreaInsets();
  const pageWidth = useWindowDimensions().width - left - right;
  const content = useScreenSlide(componentId);
  const { pager, current, follow, moveToSlide } = usePager(content, pageWidth);
  useBackToPrevious(componentId, current, moveToSlide);

  const signIn = () => {
    void storeOnboardingViewedValue();
    void goToScreen(Screens.SERVER, '', {
      passProps: { ...launch, animated: true, theme },
      options: loginAnimationOptions(),
    });
  };
  return (
    <View nativeID={SecurityManagerSingleton.getShieldScreenId(componentId, { skip: true })} style={styles.screen}>
      <Background theme={theme} />
      <View
        ref={content}
        style={[styles.content, { paddingTop: top, paddingBottom: bottom, paddingLeft: left, paddingRight: right }]}
      >
        <ScrollView
          ref={pager}
          horizontal
          pagingEnabled
          showsHorizontalScrollIndicator={false}
          onScroll={follow}
          scrollEventThrottle={1}
        >
          {SLIDES.map((slide, index) => (
            <SlideItem key={slide.title.id} {...slide} index={index} width={pageWidth} />
          ))}
        </ScrollView>
        <Paginator current={current} moveToSlide={moveToSlide} />
        <FooterButtons
          isLast={current === SLIDES.length - 1}
          onNext={() => (current < SLIDES.length - 1 ? moveToSlide(current + 1) : signIn())}
          onSignIn={signIn}
        />
      </View>
    </View>
  );
}

/** The index of the nearest slide. It also sets the CSS variable `PAGE`, on which all animations depend. */
function usePager(content: RefObject<ViewInstance | null>, pageWidth: number) {
  const pager = useRef<ScrollViewInstance>(null);
  const [current, setCurrent] = useState(0);
  const follow = ({ nativeEvent }: NativeSyntheticEvent<NativeScrollEvent>) => {
    const page = nativeEvent.contentOffset.x / pageWidth;
    if (content.current instanceof HTMLElement) content.current.style.setProperty(PAGE, String(page));
    setCurrent(Math.round(page));
  };
  const moveToSlide = (slide: number) => pager.current?.scrollTo({ x: slide * pageWidth, animated: true });
  return { pager, current, follow, moveToSlide };
}

/** The back button returns to the previous slide. On the first slide, it leaves the screen. */
function useBackToPrevious(componentId: string, current: number, moveToSlide: (slide: number) => void) {
  const goBack = useRef<() => boolean>(() => false);
  useEffect(() => {
    goBack.current = () => {
      if (!current || NavigationStoreSingleton.getVisibleScreen() !== componentId) return false;
      moveToSlide(current - 1);
      return true;
    };
  });
  useEffect(() => {
    const subscription = BackHandler.addEventListener('hardwareBackPress', () => goBack.current());
    return () => subscription.remove();
  }, []);
}

const styles = StyleSheet.create({ screen: { flex: 1, overflow: 'hidden' }, content: { flex: 1 } });
