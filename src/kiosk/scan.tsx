import { l } from '../kernel/texts'
import { getTotemBannerClass, totemSettings } from './runtime'

/** Where a code is held before the kiosk, with a mark over its scanner. */
export const ScanBanner = ({ question }: { question: string }) => (
  <>
    <div
      class={['totem-scan-here', getTotemBannerClass()]}
      style={{ '--scanner': `${totemSettings().scanBannerLeftMargin ?? 0}px` }}
    >
      {l.scan_here} <i class="fa fa-angle-double-down" />
    </div>
    <div class={['totem-scan', getTotemBannerClass()]}>
      <i class="fa fa-qrcode" />
      <span>
        <b>{question}</b>
        <br />
        {l.totem_fidelity_card_use_scanner}
      </span>
    </div>
  </>
)
