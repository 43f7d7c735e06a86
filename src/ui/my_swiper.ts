import type Swiper from 'swiper'
import './my_swiper.css'
import { globalConfig } from '../core/config/global'
import { lateFile } from '../core/late'
import { logEvent } from '../core/logging'
import { isMotionReduced } from './movement/tween'

const loadSwiper = lateFile(() => import('swiper'))

interface CarouselOptions {
  /** Pixels between two slides. */
  spaceBetween: number
  initialSlide: number
  /** Shows what belongs to a slide. Runs at each change; an initial slide other than the first is one too. */
  showContent?: (slide: HTMLElement, index: number) => unknown
  passiveListeners?: boolean
  /** What follows the finger itself, and leaves the carousel where it is. */
  noSwipingSelector?: string
}

interface Carousel {
  swiper: Swiper
  showContent: CarouselOptions['showContent']
}

const carousels = new Map<Element, Carousel>()

/** Ends those that another one replaces or whose container has left the page: they still listen on the document. */
function endCarousels(container: Element): void {
  for (const [element, { swiper }] of carousels)
    if (element === container || !element.isConnected) {
      swiper.destroy()
      carousels.delete(element)
    }
}

const elementOf = (container: string | HTMLElement) =>
  typeof container === 'string' ? document.querySelector<HTMLElement>(container) : container

/** Of the slides that are written large or small, the active one is large, and the one that "Tab" reaches. */
function markActive({ slides, activeIndex }: Swiper): void {
  slides.forEach((slide, index) => {
    if (!slide.matches('.font-size-l, .font-size-m')) return
    const isActive = index === activeIndex
    slide.classList.toggle('font-size-l', isActive)
    slide.classList.toggle('font-size-m', !isActive)
    slide.ariaCurrent = String(isActive)
    slide.tabIndex = isActive ? 0 : -1
  })
}

function moveTo(swiper: Swiper, index: number | undefined): void {
  if (index !== undefined && index >= 0) swiper.slideTo(index)
}

/** Rows of slides that choose what the area below them shows. */
export const my_swiper = {
  /** Makes the container a carousel, in place of one that it was. Nothing when it has left the page meanwhile. */
  async initialize(container: string | HTMLElement, options: CarouselOptions): Promise<Swiper | undefined> {
    const element = elementOf(container)
    const { default: Swiper } = await loadSwiper()
    if (!element?.isConnected) return undefined
    endCarousels(element)
    const { showContent, passiveListeners = false, ...rest } = options

    const swiper = new Swiper(element, {
      ...rest,
      passiveListeners,
      centeredSlides: true,
      slidesPerView: 'auto',
      speed: isMotionReduced() ? 0 : 300,
      // Slides can be buttons: one that has the focus must still follow the finger.
      focusableElements: 'input, select, textarea',
      on: {
        tap: (carousel) => moveTo(carousel, carousel.clickedIndex),
        slideChange(carousel) {
          const { slides, activeIndex } = carousel
          const active = slides[activeIndex]
          if (!active) return
          logEvent('swiper', globalConfig.templates.current, { swiper: active.dataset.content })
          markActive(carousel)
          showContent?.(active, activeIndex)
        },
      },
    })
    // Keys and screen readers click without a pointer, which the carousel doesn't take for a tap.
    element.onclick = (event) => {
      if (!(event as PointerEvent).pointerType)
        moveTo(
          swiper,
          swiper.slides.findIndex((slide) => slide.contains(event.target as Node)),
        )
    }
    element.onkeydown = ({ key }) => {
      const step = { ArrowLeft: -1, ArrowRight: 1 }[key]
      if (!step) return
      moveTo(swiper, swiper.activeIndex + step)
      swiper.slides[swiper.activeIndex]?.focus({ preventScroll: true })
    }
    markActive(swiper)
    carousels.set(element, { swiper, showContent })
    return swiper
  },

  /** Shows what belongs to the active slide; for carousels that begin with the first one, which is no change. */
  loadFirstSlideContent(container: string | HTMLElement): void {
    const element = elementOf(container)
    const { swiper, showContent } = (element && carousels.get(element)) ?? {}
    const active = swiper?.slides[swiper.activeIndex]
    if (swiper && active) showContent?.(active, swiper.activeIndex)
  },
}
