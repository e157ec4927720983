/** Messages, news, help and the pages about the app. */
export default `
A message about your answers was not sent.|Eine Nachricht zu Ihren Antworten wurde nicht gesendet.
A message has not been sent. It is in your Outbox.|Eine Nachricht wurde nicht gesendet. Sie liegt im Postausgang.
Saved Items|Aufbewahrt
Drafts|Entwürfe
Deleted Items|Gelöscht
Delete All|Alle löschen
No Messages|Keine Nachrichten
No messages exist in the current folder|In diesem Ordner sind keine Nachrichten
Are you sure you want to delete the messages that were found? There are %1.|Die gefundenen Nachrichten löschen? Es sind %1.
Are you sure you want to delete all %1 messages?|Alle Nachrichten in „%1“ löschen?
Confirm Delete|Löschen bestätigen
Messages Deleted.|Die Nachrichten sind gelöscht.
There are no items to delete|Es gibt nichts zu löschen
Messages could not be received at this time. Please try again in a few moments.|Die Nachrichten konnten nicht abgerufen werden. Bitte versuchen Sie es gleich noch einmal.
Send Message|Nachricht senden
Read|Lesen
Reply|Antworten
Reply All|Allen antworten
Forward|Weiterleiten
Email|E-Mail
From|Von
To|An
Number|Nummer
Subject|Betreff
Attachments|Anhänge
Select Attachment|Anhang wählen
Insert|Einfügen
To cannot be Blank|Der Empfänger fehlt
Subject cannot be Blank|Der Betreff fehlt
Message cannot be Blank|Der Text fehlt
Mobile Number cannot be Blank|Die Handynummer fehlt
This is not a telephone number: %1|Das ist keine Telefonnummer: %1
This is not an e-mail address: %1|Das ist keine E-Mail-Adresse: %1
MESSAGE FAILED|NICHT GESENDET
Your message was not sent. Please check your connection details and try again.|Ihre Nachricht wurde nicht gesendet. Bitte prüfen Sie die Verbindung und versuchen Sie es noch einmal.
Email Sent Successfully|Die E-Mail ist gesendet
You are not connected to the internet.|Sie sind nicht mit dem Internet verbunden.
The office did not take the message.|Das Büro hat die Nachricht nicht angenommen.
The office did not take an attachment.|Das Büro hat einen Anhang nicht angenommen.
There is nobody to send this message to.|Für diese Nachricht gibt es keinen Empfänger.
Are you sure you want to delete this item?|Möchten Sie diesen Eintrag löschen?
This message is no longer on this device.|Diese Nachricht ist nicht mehr auf diesem Gerät.
This text is no longer on this device.|Dieser Text ist nicht mehr auf diesem Gerät.
No files to attach|Keine Dateien zum Anhängen
News Item|Neuigkeit
Help Item|Hilfe
Overview|Überblick
How to|So geht's
Prev|Zurück
Print|Drucken
The office has written no help of this kind.|Das Büro hat dazu keine Hilfe geschrieben.
Current User:|Angemeldet:
App Version:|Version:
Company:|Firma:
There was a problem sending Email.|Die E-Mail konnte nicht gesendet werden.
There was a problem sending the SMS.|Die SMS konnte nicht gesendet werden.
An attachment is no longer on this device.|Ein Anhang ist nicht mehr auf diesem Gerät.
This device has no e-mail program that takes attachments.|Dieses Gerät hat kein E-Mail-Programm, das Anhänge annimmt.
The Email Interface is disabled.|Der Versand von E-Mails ist abgeschaltet.
The Email Interface "%1" not supported.|E-Mails lassen sich nicht über „%1“ senden.
The SMS Interface is disabled.|Der Versand von SMS ist abgeschaltet.
The SMSInterface "%1" not supported.|SMS lassen sich nicht über „%1“ senden.
Message Failed:|Nicht gesendet:
No message selected|Es ist keine Nachricht ausgewählt
No Message|Keine Nachricht
Are you sure you want to move this item to the Saved Messages Folder?|Diese Nachricht wirklich zu den aufbewahrten legen?
Move Item?|Verschieben?
Are you sure you want to Empty all Items from the selected Folder?|Diesen Ordner wirklich leeren?
Empty All Items?|Ordner leeren?
Delete Item|Eintrag löschen
An unknown error occured.|Ein unbekannter Fehler ist aufgetreten.
Mobile Number is blank|Die Handynummer fehlt
Blank Number|Keine Nummer
Paragraph|Textbaustein
Deleted|Gelöscht
Tips|Tipps
Events|Ereignisse
Europe|Europa
North America|Nordamerika
Asia Pacific|Asien und Pazifik
This program is protected by copyright. It may not be copied or passed on, whole or in part, without permission.|Dieses Programm ist urheberrechtlich geschützt. Es darf ohne Erlaubnis weder ganz noch in Teilen kopiert oder weitergegeben werden.
Remote Support|Fernwartung
Our support staff may ask to reach this device through TeamViewer. Enter the session code that they give you and press the start button.|Unser Kundendienst bittet Sie vielleicht um Zugriff auf dieses Gerät über TeamViewer. Geben Sie den Sitzungscode ein, den er Ihnen nennt, und tippen Sie auf Starten.
You will be asked to allow access, and you can disconnect at any time.|Sie werden um Ihre Erlaubnis gebeten und können die Verbindung jederzeit trennen.
Getting Support|Hilfe bekommen
Please ask your local system administrator first, who can raise a request with the Brantlow help desk.|Bitte fragen Sie zuerst Ihren Administrator. Er kann sich an den Kundendienst von Brantlow wenden.
Brantlow Support Services Guide|Leitfaden zum Kundendienst von Brantlow
The guide to our support services is on our website.|Den Leitfaden zu unserem Kundendienst finden Sie auf unserer Website.
Start TeamViewer|TeamViewer starten
TeamViewer is unavailable.|TeamViewer ist nicht verfügbar.
TeamViewer Not Found|TeamViewer nicht gefunden
Session Code:|Sitzungscode:
Please enter the Session Code provided to you.|Bitte geben Sie den Sitzungscode ein, den Sie erhalten haben.
Session Code Required|Sitzungscode fehlt
SALES REP|Verkauf
MOVE MANAGER|Umzugsleitung
`;
