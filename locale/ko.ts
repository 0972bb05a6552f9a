/*
 * Holds the Korean names, formats and widget texts as plain data, without any function. The
 * default export is what `examples/theme.js` imports for `locale=ko` and passes to `speak`. The
 * import is a type alone, so it leaves nothing in the JavaScript; `satisfies` uses it to check the
 * keys and values.
 */
import type { LocalePack } from './pack';

/**
 * Numbered places let a sentence follow Korean word order: `displayMsg` puts the total {2} first,
 * so records 1 to 25 of 60 read `전체 60 중 1 - 25`. The month comes before the day both in
 * `dateFormat` and in the short forms of `altFormats`, a list parted by upright bars. 03/05
 * therefore fits `m/d` as 5 March, and the two settings should be changed together. `days` starts
 * with Sunday, as `Date.getDay()` counts, so index 0 is `일` and index 6 is `토`.
 */
export default {
  code: 'ko',
  name: '한국어',
  months: ['1월', '2월', '3월', '4월', '5월', '6월', '7월', '8월', '9월', '10월', '11월', '12월'],
  days: ['일', '월', '화', '수', '목', '금', '토'],
  dateFormat: 'm/d/Y',
  numbers: { thousandSeparator: ',', decimalSeparator: '.', currencySign: '₩' },
  texts: {
    'tab.Tab': {
      closeText: '이 탭 닫기',
    },
    'window.MessageBox': {
      buttonText: { ok: '확인', cancel: '취소', yes: '예', no: '아니오' },
    },
    'toolbar.Paging': {
      beforePageText: '페이지',
      afterPageText: '/ {0}',
      firstText: '첫 페이지',
      prevText: '이전 페이지',
      nextText: '다음 페이지',
      lastText: '마지막 페이지',
      refreshText: '새로고침',
      displayMsg: '전체 {2} 중 {0} - {1}',
      emptyMsg: '표시할 데이터가 없습니다.',
    },
    'view.AbstractView': {
      loadingText: '로딩중...',
    },
    'view.View': {
      emptyText: '',
    },
    'form.field.Base': {
      invalidText: '이 항목의 값이 올바르지 않습니다.',
    },
    'form.field.Text': {
      blankText: '필수 항목입니다.',
      minLengthText: '{0}자 이상 입력하세요.',
      maxLengthText: '{0}자 이하로 입력하세요.',
      regexText: '',
      emptyText: null,
    },
    'form.field.Number': {
      minText: '{0} 이상의 값을 입력하세요.',
      maxText: '{0} 이하의 값을 입력하세요.',
      nanText: '{0}: 올바른 숫자가 아닙니다.',
    },
    'form.field.Date': {
      altFormats: 'm/d/y|m/d/Y|m-d-y|m-d-Y|m/d|m-d|md|mdy|mdY|d|Y-m-d',
      disabledDaysText: '선택 불가',
      disabledDatesText: '선택 불가',
      minText: '{0} 이후의 날짜를 입력하세요.',
      maxText: '{0} 이전의 날짜를 입력하세요.',
      invalidText: '{0}: 올바른 날짜가 아닙니다. {1} 형식으로 입력하세요.',
    },
    'form.field.VTypes': {
      emailText: '이메일 주소를 "user@example.com" 형식으로 입력하세요.',
      urlText: '웹 주소를 "https://www.example.com" 형식으로 입력하세요.',
      alphaText: '영문자와 _ 만 입력할 수 있습니다.',
      alphanumText: '영문자, 숫자와 _ 만 입력할 수 있습니다.',
    },
    'form.field.HtmlEditor': {
      createLinkText: '링크 주소를 입력하세요:',
      buttonTips: {
        bold: ['굵게 (Ctrl+B)', '선택한 글자를 굵게 합니다.'],
        italic: ['기울임 (Ctrl+I)', '선택한 글자를 기울입니다.'],
        underline: ['밑줄 (Ctrl+U)', '선택한 글자에 밑줄을 긋습니다.'],
        increasefontsize: ['글자 크게', '글자 크기를 키웁니다.'],
        decreasefontsize: ['글자 작게', '글자 크기를 줄입니다.'],
        backcolor: ['강조 색', '선택한 글자의 배경색을 바꿉니다.'],
        forecolor: ['글자 색', '선택한 글자의 색을 바꿉니다.'],
        justifyleft: ['왼쪽 맞춤', '글자를 왼쪽에 맞춥니다.'],
        justifycenter: ['가운데 맞춤', '글자를 가운데에 맞춥니다.'],
        justifyright: ['오른쪽 맞춤', '글자를 오른쪽에 맞춥니다.'],
        insertunorderedlist: ['글머리 기호', '글머리 기호 목록을 시작합니다.'],
        insertorderedlist: ['번호 매기기', '번호 목록을 시작합니다.'],
        createlink: ['링크', '선택한 글자를 링크로 만듭니다.'],
        sourceedit: ['소스 편집', '소스 편집으로 바꿉니다.'],
      },
    },
    'picker.Date': {
      todayText: '오늘',
      todayTip: '{0} (스페이스바)',
      minText: '선택할 수 있는 첫 날짜보다 이전입니다.',
      maxText: '선택할 수 있는 마지막 날짜보다 이후입니다.',
      nextText: '다음 달 (컨트롤+오른쪽)',
      prevText: '이전 달 (컨트롤+왼쪽)',
      monthYearText: '월 선택 (컨트롤+위/아래로 연도 이동)',
    },
    'picker.Month': {
      okText: '확인',
      cancelText: '취소',
    },
    'grid.header.Container': {
      sortAscText: '오름차순 정렬',
      sortDescText: '내림차순 정렬',
      columnsText: '열',
    },
  },
} satisfies LocalePack;
